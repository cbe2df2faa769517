/*
 * Turns the account's connections into routes: listing, choosing, switching, removing, and the
 * steps of a new sign-in. A sign-in begins with start, which answers an id; progress and cancel
 * then take that id with the platform. Most changes answer the view as it is after the change, so
 * the menu needn't ask again.
 */
import { type AccountConnections, statusOf } from '../../features/account/connections/index.ts';
import { guard } from '../../lib/guard.ts';
import { isWebAddress } from '../../lib/outside.ts';
import { isAccountPlatform } from '../../signIns/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps extends Pick<Ground, 'shell'> {
  accounts: AccountConnections;
}

/** For the menu of the account's connections. Each platform's own switches are elsewhere. */
export function mountAccountConnectionRoutes(mount: Route, { accounts, shell }: Deps) {
  // Taken off its object and called bare, as is refresh below, so neither may rely on this.
  const { view } = accounts;

  /** Every refusal is a sentence for the streamer. */
  const route: Route = (key, handler) =>
    mount(key, async call => {
      // The await matters: without it, a rejected handler would slip past this catch. A 404 stays
      // a 404, and any other status, even a 500, becomes 400.
      try {
        return await handler(call);
      } catch (error) {
        return reply(statusOf(error) === 404 ? 404 : 400, { error: (error as Error).message });
      }
    });

  route('GET /api/account-connections', async ({ query, res }) => {
    res.set('Cache-Control', 'no-store');
    // Without the service, the menu shows what is known.
    if (query.fresh) await guard('account', 'reading the list', accounts.refresh);
    return { ok: true, ...view() };
  });

  route('POST /api/account-connections/use/:id', async ({ params }) => {
    await accounts.use(params.id);
    return { ok: true, ...view() };
  });
  route('POST /api/account-connections/enabled/:id', async ({ params, body }) => {
    // A body without "on" switches the connection on; only false switches it off.
    await accounts.setEnabled(params.id, body.on !== false);
    return { ok: true, ...view() };
  });
  route('POST /api/account-connections/remove/:id', async ({ params }) => {
    await accounts.remove(params.id);
    return { ok: true, ...view() };
  });
  route('POST /api/account-connections/disconnect/:platform', async ({ params: { platform } }) => {
    // An unknown platform is passed over, and the answer is the unchanged view.
    if (isAccountPlatform(platform)) await accounts.disconnect(platform);
    return { ok: true, view: view() };
  });

  route('POST /api/account-connections/cancel', async () => {
    await accounts.cancelConnect();
    return { ok: true, view: view() };
  });
  route('POST /api/account-connections/:platform/start', async ({ params }) => {
    const { id, url, code } = await accounts.connect(params.platform);
    // Only a web address reaches the system's browser. The id and code are answered either way.
    if (isWebAddress(url)) await shell.openExternal(url);
    return { ok: true, id, code, view: view() };
  });
  route('GET /api/account-connections/:platform/progress/:id', async ({ params, res }) => {
    res.set('Cache-Control', 'no-store');
    // Asked before view() is read, so the view already holds whatever this step has changed.
    const progress = await accounts.progress(params.platform, params.id);
    return { ok: true, progress, view: view() };
  });
  route('POST /api/account-connections/:platform/cancel/:id', async ({ params }) => {
    await accounts.cancel(params.platform, params.id);
    return { ok: true };
  });
}
