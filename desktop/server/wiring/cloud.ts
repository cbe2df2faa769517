import { hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { own } from '#shared/settings/rules.ts';
import { SITE_HOST } from '#shared/site.ts';
import { createOverlayShare } from '../../features/account/shares/overlays/index.ts';
import { createTake } from '../../features/account/shares/overlays/take.ts';
import { createWebsite } from '../../features/account/website/index.ts';
import { ingestSiteNotice } from '../../notices/index.ts';
import { mountCloudRoutes } from '../routes/cloud.ts';
import type { ThisPc } from '../thisPc.ts';
import type { wireAccount } from './account.ts';
import type { Ground, Wired } from './ground.ts';
import type { wireTips } from './tips.ts';
import type { wireWidgets } from './widgets.ts';

const TOO_BIG = 'overlay:too-big';

interface Others {
  account: ReturnType<typeof wireAccount>;
  tips: ReturnType<typeof wireTips>;
  widgets: ReturnType<typeof wireWidgets>;
  thisPc: ThisPc;
}

/** The live link to the streamer's Sendaro account, and all that comes and goes over it. */
export function wireCloud(ground: Ground, { account, tips, widgets, thisPc }: Others): Wired {
  const { cloud, build, store, hub, notifications, wake, t } = ground;
  const { signIns } = account;
  const allowEdits = () => store.settings.cloudRemote.allowEdits !== false;
  const beside = (name: string) => join(dirname(store.filePath()!), name);

  const website = createWebsite({
    cloud,
    port: build.PORT,
    allowEdits,
    settings: () => store.settings,
    t,
  });
  const overlays = createOverlayShare({
    cloud,
    store,
    path: beside('overlay-share.json'),
    allowEdits,
    take: createTake({ ...ground, ...hub, timers: widgets.timers.list }),
    onTooBig(keys) {
      if (keys.length === 0) return notifications.resolveByKey(TOO_BIG);
      return notifications.add({
        kind: 'overlayTooBig',
        type: 'relay',
        category: 'alert',
        title: t("Some overlay settings aren't reaching your account"),
        body: t(
          "They're too big to keep there. Your overlays still work on this PC, but {site} won't show your latest changes. Use smaller pictures, or remove some censored words or keywords.",
          { site: SITE_HOST },
        ),
        dedupKey: TOO_BIG,
      });
    },
  });
  wake.onWake('the account link', cloud.pcLink.restart);

  return {
    routes: ({ route }) => mountCloudRoutes(route, ground),
    start: () =>
      cloud.pcLink.start({
        statusOf: thisPc.status,
        name: hostname(),
        handlers: {
          open() {
            void overlays.onOpen();
            return signIns.refresh();
          },
          close: website.pages.closeAll,
          ask: website.answer,
          'ws-open': website.pages.open,
          'ws-close': website.pages.close,
          sync(change) {
            void overlays.onSync(change);
            return signIns.onSync(change);
          },
          kofi: tip => tips.kofi.ingest(own(tip, 'data')),
          notice: notice => ingestSiteNotice(notice, notifications),
        },
      }),
    async stop() {
      cloud.pcLink.stop();
      website.pages.closeAll();
      await overlays.stop();
    },
  };
}
