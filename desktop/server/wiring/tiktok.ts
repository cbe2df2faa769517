import { createTiktok } from '../../connectors/tiktok/index.ts';
import { createTiktokAdapter } from '../../platforms/index.ts';
import { mountTiktokRoutes } from '../routes-tiktok.ts';
import type { Ground, Wired } from './ground.ts';

export function wireTiktok({ services, crashLogger, wake, hub, t, switches }: Ground) {
  const { supporters } = hub.audience;
  const tiktok = createTiktok({
    addresses: services,
    log: crashLogger,
    wake,
    live: hub.tiktokLive,
    isPageFeedLive: () => false,
    t,
    verbose: switches.tiktokDebug,
  });
  hub.platforms.register(createTiktokAdapter({ tiktok, resetStats: supporters.reset }));

  return {
    inside: { tiktok },
    routes: ({ route }) => mountTiktokRoutes(route, { supporters }),
    stop: tiktok.stop,
  } satisfies Wired;
}
