/*
 * Exposes the app updater over HTTP: one route reads its state and four run a command. The
 * commands share one answer, which takes the snapshot after the command has settled and turns a
 * refused command into a 409 that still carries the state.
 */
import type { Updates } from '../../app/updates/index.ts';
import type { Commanded } from '../../app/updates/updateElsewhere.ts';
import { type Route, reply } from '../router.ts';

interface Deps {
  updates: Pick<Updates, 'check' | 'download' | 'install' | 'snapshot' | 'update'>;
}

export function mountUpdateRoutes(route: Route, { updates }: Deps) {
  /** The snapshot is the one after the command. */
  const answer = (done: Commanded) =>
    done.ok
      ? { ok: true as const, updates: updates.snapshot() }
      : reply(409, { error: done.error, updates: updates.snapshot() });

  route('GET /api/updates', ({ res }) => {
    // The state changes between requests, so a cached answer would show an old one.
    res.set('Cache-Control', 'no-store');
    return { ok: true, updates: updates.snapshot() };
  });
  route('POST /api/updates/check', async () => answer(await updates.check()));
  route('POST /api/updates/download', async () => answer(await updates.download()));
  route('POST /api/updates/update', async ({ body }) =>
    answer(await updates.update({ liveOk: Boolean(body.liveOk) })),
  );
  route('POST /api/updates/install', async () => answer(await updates.install()));
}
