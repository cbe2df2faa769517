import { hostname } from 'node:os';
import { own } from '#shared/settings/rules.ts';
import { createWebsite } from '../../features/account/website/index.ts';
import { ingestSiteNotice } from '../../notices/index.ts';
import { mountCloudRoutes } from '../routes/cloud.ts';
import type { ThisPc } from '../thisPc.ts';
import type { wireAccount } from './account.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTips } from './tips.ts';

interface Others {
  account: ReturnType<typeof wireAccount>;
  tips: ReturnType<typeof wireTips>;
  thisPc: ThisPc;
}

/** The live link to the streamer's Sendaro account, and all that comes and goes over it. */
export function wireCloud(ground: Ground, { account, tips, thisPc }: Others): Wired {
  const { cloud, build, store, notifications, wake, t } = ground;
  const { signIns } = account;

  const website = createWebsite({
    cloud,
    port: build.PORT,
    allowEdits: () => store.settings.cloudRemote.allowEdits !== false,
    settings: () => store.settings,
    t,
  });
  wake.onWake('the account link', cloud.pcLink.restart);

  return {
    routes: ({ route }) => mountCloudRoutes(route, ground),
    start: () =>
      cloud.pcLink.start({
        statusOf: thisPc.status,
        name: hostname(),
        handlers: {
          open: signIns.refresh,
          close: website.pages.closeAll,
          ask: website.answer,
          'ws-open': website.pages.open,
          'ws-close': website.pages.close,
          sync: signIns.onSync,
          kofi: tip => tips.kofi.ingest(own(tip, 'data')),
          notice: notice => ingestSiteNotice(notice, notifications),
        },
      }),
    stop() {
      cloud.pcLink.stop();
      website.pages.closeAll();
    },
  };
}
