/*
 * Saves, lists and hands out the backups in the streamer's account. All three routes are mounted
 * through orRefuse, and a single backup is streamed to the caller instead of being gathered in
 * memory first.
 */
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Backups } from '../../features/account/uploads/backups.ts';
import type { Route } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';
import { orRefuse } from './cloud.ts';

/** The settings that the streamer's account keeps for a new PC. */
export function mountAccountBackupRoutes(
  mount: Route,
  { cloud, backups }: Pick<Ground, 'cloud'> & { backups: Backups },
) {
  const route = orRefuse(mount);

  route('POST /api/relay/cloud/backup', async () => ({ ok: true, ...(await backups.save()) }));
  route('GET /api/relay/cloud/backups', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    const { signedIn } = cloud.status();
    // Signed out, the list is empty and the account isn't asked.
    return { ok: true, signedIn, backups: signedIn ? await backups.list() : [] };
  });
  route('GET /api/relay/cloud/backups/:id', async ({ params, res }) => {
    // Opened before the response is touched, so a failure here can still be answered as an error.
    const answer = await backups.open(params.id);
    res.set('Cache-Control', 'no-store').type('json');
    await pipeline(Readable.fromWeb(answer as never), res);
    return undefined;
  });
}
