/*
 * Takes Ko-fi's webhook calls, keeps its settings and asks the cloud for the streamer's webhook
 * address. The first two are left to the Kofi object. The address lookup folds each outcome it
 * handles into url, signedIn and an optional error.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { Kofi } from '../../features/tips/index.ts';
import { lockedInLiveMode, type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps extends Pick<Ground, 'cloud' | 'productionMode'> {
  kofi: Kofi;
}

export function mountKofiRoutes(route: Route, control: Route, { kofi, cloud, productionMode }: Deps) {
  route('POST /api/webhooks/kofi', ({ body }) => {
    // Ko-fi sends its payload inside a form field named data, so only that is handed on.
    const answer = kofi.ingest(body.data);
    return reply(answer.status, answer.body);
  });
  route('GET /api/kofi/config', kofi.view);
  route('POST /api/kofi/config', ({ body }) => {
    kofi.save(body);
    return { ok: true };
  });
  lockedInLiveMode(control, productionMode)('POST /api/kofi/test', () => {
    kofi.test();
    return { ok: true };
  });

  route('GET /api/kofi/address', async ({ res }) => {
    res.set('Cache-Control', 'no-store');
    if (!cloud.status().signedIn) return { url: '', signedIn: false };
    const { status, body } = await cloud.forward({ method: 'GET', path: '/api/kofi/address' });
    const url = toText(own(body, 'url'));
    // A 200 without a usable url isn't a success; it falls through to the error below.
    if (status === 200 && url) return { url, signedIn: true };
    // A 404 is told as an old cloud, and otherwise the cloud's own error text is used, or
    // 'unreachable' if it has none. A 401 also turns signedIn to false, although the local status
    // had just said the opposite.
    const error = status === 404 ? 'old cloud' : toText(own(body, 'error')) || 'unreachable';
    return { url: '', signedIn: status !== 401, error };
  });
}
