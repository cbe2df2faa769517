/*
 * Answers with two snapshots from the hub, platforms and live state, both marked no-store so that
 * repeated polls see current values.
 */
import type { Hub } from '../../hub/index.ts';
import type { Route } from '../router.ts';

interface Deps {
  hub: Pick<Hub, 'platforms' | 'liveState'>;
}

export function mountHubRoutes(route: Route, { hub }: Deps) {
  route('GET /api/platforms', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...hub.platforms.snapshot() };
  });
  route('GET /api/live-state', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...hub.liveState() };
  });
}
