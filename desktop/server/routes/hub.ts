import type { Hub } from '../../hub/index.ts';
import type { Route } from '../router.ts';

interface Deps {
  hub: Pick<Hub, 'platforms' | 'liveState' | 'pages'>;
}

/** Pages that no viewer sees. */
const FOR_THE_STREAMER = ['app', 'docks', 'dashboard'];

export function mountHubRoutes(route: Route, { hub }: Deps) {
  route('GET /api/platforms', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...hub.platforms.snapshot() };
  });
  route('GET /api/live-state', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...hub.liveState() };
  });

  route('GET /api/preflight/overlays', () => {
    const overlays = hub.pages.open().filter(({ kind }) => !FOR_THE_STREAMER.includes(kind));
    return { ok: true, clients: overlays.map(({ kind, obs, inApp }) => ({ kind, obs, inApp })) };
  });
}
