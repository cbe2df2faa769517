/*
 * Joins two sources of TikTok data that need each other: chat read by the page goes into the
 * connector, and the connector asks the page whether it is capturing. Changes of the page's state
 * go on to its sign-in. One adapter over both is registered with the hub.
 */
import { createTiktokAdapter } from '../../adapters/index.ts';
import { createTiktok } from '../../connectors/tiktok/index.ts';
import { createTiktokPage } from '../../connectors/tiktokPage/index.ts';
import { createTiktokPageSignIn } from '../../signIns/tiktokPage.ts';
import { mountTiktokRoutes } from '../routes/tiktok.ts';
import { mountTiktokPageRoutes } from '../routes/tiktokPage.ts';
import type { Ground, Wired } from './ground.ts';

export function wireTiktok(ground: Ground) {
  const { shell, keeper, services, store, crashLogger, notifications, wake, hub, t, switches } = ground;
  const { supporters } = hub.audience;
  const tiktok = createTiktok({
    keeper,
    addresses: services,
    log: crashLogger,
    wake,
    live: hub.tiktokLive,
    // Must stay a function: `page` is a `const` declared further down, and reading it while
    // `createTiktok` is being called would throw.
    isPageFeedLive: () => page.isCapturing(),
    t,
    verbose: switches.tiktokDebug,
  });
  const page = createTiktokPage({
    shell,
    addresses: services,
    breadcrumb: crashLogger.breadcrumb,
    t,
    onChat: tiktok.ingestPageChat,
    // `signIn` comes into being after the page, so this handler must not run during
    // `createTiktokPage`. The connector's feed counts are read afresh at each change.
    onStateChange: status => signIn.onState({ ...status, feeds: tiktok.getFeedStats() }),
  });
  const signIn = createTiktokPageSignIn({ store, page, notifications, broadcast: hub.broadcast, t });
  hub.platforms.register(
    createTiktokAdapter({
      store,
      tiktok,
      page,
      noteStatus: signIn.notePrimary,
      forgetStats: supporters.forgetTiktok,
    }),
  );

  return {
    inside: { tiktok },
    routes({ route }) {
      mountTiktokRoutes(route, { supporters });
      mountTiktokPageRoutes(route, { tiktok, page });
    },
    start: page.init,
    stop() {
      tiktok.stop();
      page.shutdown();
    },
  } satisfies Wired;
}
