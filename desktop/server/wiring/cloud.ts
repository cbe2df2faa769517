/*
 * Holds one live link to the account and spreads what arrives over it. Opening, changes and
 * closing go to everything that shares data through the account, page traffic goes to the website,
 * and tips and notices go to their own receivers. Nothing is connected until `start`, which hands
 * all handlers over at once; `stop` ends the link and then the pages.
 */
import { hostname } from 'node:os';
import { own } from '#shared/settings/rules.ts';
import { createWebsite } from '../../features/account/website/index.ts';
import { guard } from '../../lib/guard.ts';
import { ingestSiteNotice } from '../../notices/index.ts';
import { mountCloudRoutes } from '../routes/cloud.ts';
import { mountCloudPages } from '../routes/cloudPages.ts';
import type { ThisPc } from '../thisPc.ts';
import type { wireAccount } from './account.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireShares } from './shares.ts';
import type { wireTips } from './tips.ts';
import type { wireUploads } from './uploads.ts';

interface Others {
  account: ReturnType<typeof wireAccount>;
  shares: ReturnType<typeof wireShares>;
  tips: ReturnType<typeof wireTips>;
  thisPc: ThisPc;
  uploads: ReturnType<typeof wireUploads>;
}

/** Whoever keeps something in the account: it catches up when the link opens, and hears of changes made elsewhere. */
interface Sharing {
  onOpen(): unknown;
  onSync?(change: unknown): unknown;
  /** The streamer may have signed out. */
  onClose?(): unknown;
}

/** The live link to the streamer's Sendaro account, and all that comes and goes over it. */
export function wireCloud(ground: Ground, { account, shares, tips, thisPc, uploads }: Others): Wired {
  const { cloud, build, callers, store, notifications, wake, t } = ground;
  const website = createWebsite({
    cloud,
    port: build.PORT,
    headers: callers.asWebsite,
    // Read at every call, so a change in the settings counts at once. Only a stored `false`
    // forbids edits; a missing value allows them.
    allowEdits: () => store.settings.cloudRemote.allowEdits !== false,
    settings: store.safeSettings,
    t,
  });
  wake.onWake('the account link', cloud.pcLink.restart);

  // The keys serve as names in the guards below. They have to differ: a share called `uploads`
  // would replace the first entry, and one called `connections` would be replaced by the last.
  const sharing = Object.entries<Sharing>({
    uploads: { onOpen: uploads.uploads.sync },
    ...shares.shares,
    connections: { onOpen: account.signIns.refresh, onSync: account.signIns.onSync },
  });

  return {
    routes({ route, app }) {
      mountCloudRoutes(route, ground);
      mountCloudPages(app, ground);
    },
    start: () =>
      cloud.pcLink.start({
        statusOf: thisPc.status,
        name: hostname(),
        handlers: {
          open() {
            // Every share runs in a guard of its own, under its own name, instead of one guard
            // around the whole loop.
            for (const [name, share] of sharing) guard('cloud', `${name}: catching up`, () => share.onOpen());
          },
          sync(change) {
            for (const [name, share] of sharing)
              guard('cloud', `${name}: a change`, () => share.onSync?.(change));
          },
          close() {
            website.pages.closeAll();
            for (const [name, share] of sharing) guard('cloud', `${name}: the link`, () => share.onClose?.());
          },
          ask: website.answer,
          'ws-open': website.pages.open,
          'ws-close': website.pages.close,
          // The tip itself lies under `data` of the message; only that part is passed on.
          kofi: tip => tips.kofi.ingest(own(tip, 'data')),
          notice: notice => ingestSiteNotice(notice, notifications),
        },
      }),
    stop() {
      cloud.pcLink.stop();
      // Done here as well as in `close`, so the pages end even if stopping the link doesn't call
      // that handler.
      website.pages.closeAll();
    },
  };
}
