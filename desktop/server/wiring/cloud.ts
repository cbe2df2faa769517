import { hostname } from 'node:os';
import { own } from '#shared/settings/rules.ts';
import { createWebsite } from '../../features/account/website/index.ts';
import { guard } from '../../lib/guard.ts';
import { ingestSiteNotice } from '../../notices/index.ts';
import { mountAccountBackupRoutes } from '../routes/accountBackups.ts';
import { mountCloudRoutes } from '../routes/cloud.ts';
import { mountCloudPages } from '../routes/cloudPages.ts';
import { mountShareStateRoutes } from '../routes/cloudShares.ts';
import type { ThisPc } from '../thisPc.ts';
import type { wireAccount } from './account.ts';
import type { wireAnalytics } from './analytics.ts';
import { createShares, type Shared } from './cloudShares.ts';
import { createKeeping } from './cloudUploads.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTips } from './tips.ts';

interface Others extends Shared {
  account: ReturnType<typeof wireAccount>;
  analytics: ReturnType<typeof wireAnalytics>;
  tips: ReturnType<typeof wireTips>;
  thisPc: ThisPc;
}

/** Whoever keeps something in the account: it catches up when the link opens, and hears of changes made elsewhere. */
interface Sharing {
  onOpen?(): unknown;
  onSync?(change: unknown): unknown;
}

/** The live link to the streamer's Sendaro account, and all that comes and goes over it. */
export function wireCloud(ground: Ground, others: Others): Wired {
  const { cloud, build, store, notifications, wake, t } = ground;
  const { account, analytics, tips, thisPc } = others;
  const shares = createShares(ground, others);
  const { backups, uploads } = createKeeping(ground, analytics);
  const website = createWebsite({
    cloud,
    port: build.PORT,
    allowEdits: () => store.settings.cloudRemote.allowEdits !== false,
    settings: () => store.settings,
    t,
  });
  wake.onWake('the account link', cloud.pcLink.restart);

  const sharing: Record<string, Sharing> = {
    uploads: { onOpen: uploads.sync },
    ...shares,
    connections: { onOpen: account.signIns.refresh, onSync: account.signIns.onSync },
  };
  function tell<Moment extends keyof Sharing>(
    moment: Moment,
    ...news: Parameters<Required<Sharing>[Moment]>
  ) {
    for (const [name, share] of Object.entries(sharing)) {
      const hear = share[moment] as ((...news: unknown[]) => unknown) | undefined;
      guard('cloud', `${name} ${moment}`, () => hear?.(...news));
    }
  }

  return {
    on: {
      streamFiled: () => void uploads.soon(),
      streamInfoSet: info => void shares.streamInfo.pushLocal(info),
    },
    routes({ route, app }) {
      mountCloudRoutes(route, ground);
      mountCloudPages(app, ground);
      mountAccountBackupRoutes(route, { cloud, backups });
      mountShareStateRoutes(route, shares);
    },
    start: () =>
      cloud.pcLink.start({
        statusOf: thisPc.status,
        name: hostname(),
        handlers: {
          open: () => tell('onOpen'),
          sync: change => tell('onSync', change),
          close: website.pages.closeAll,
          ask: website.answer,
          'ws-open': website.pages.open,
          'ws-close': website.pages.close,
          kofi: tip => tips.kofi.ingest(own(tip, 'data')),
          notice: notice => ingestSiteNotice(notice, notifications),
        },
      }),
    async stop() {
      cloud.pcLink.stop();
      website.pages.closeAll();
      uploads.stop();
      await Promise.all(Object.values(shares).map(share => share.stop()));
    },
  };
}
