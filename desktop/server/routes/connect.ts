/*
 * Saves and applies the platforms' connections: one route takes fields for several platforms, the
 * other connects, disconnects or restarts a single one. Both write the store before the hub acts,
 * and answer with the masked connections. An unknown platform is ignored by the first and refused
 * by the second.
 */
import { isObject, toText } from '#shared/settings/rules.ts';
import { connections as KNOWN } from '#shared/settings/signIns.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/** The platforms' own switches. Twitch has none: signing in is what connects it. */
export function mountConnectRoutes(
  route: Route,
  { store, hub, account, crashLogger }: Pick<Ground, 'store' | 'hub' | 'account' | 'crashLogger'>,
) {
  route('POST /api/connections', async ({ body }) => {
    // Object.hasOwn also keeps out inherited names such as 'constructor'. Only what is left is
    // applied, so platforms that were not sent are not touched.
    const patch = Object.fromEntries(
      Object.entries(body).filter(([platform, fields]) => Object.hasOwn(KNOWN, platform) && isObject(fields)),
    );
    store.updateConnections(patch);
    await hub.connections.apply(patch);
    // A switch covers the platform's other accounts too.
    account()?.reconcile().catch(crashLogger.logFail('account.reconcile'));
    return { ok: true, connections: store.safeConnections() };
  });

  route('POST /api/connect/:platform', async ({ params, body }) => {
    const platform = params.platform.toLowerCase();
    const adapter = hub.platforms.adapter(platform);
    if (!adapter?.apply) return reply(400, { error: 'unsupported platform' });
    const action = toText(body.action).toLowerCase() || 'connect';
    // Any action but 'disconnect' enables the platform, so a reconnect also switches on one that
    // was off.
    const patch = { [platform]: { enabled: action !== 'disconnect' } };
    // Whoever is signed in to Twitch is connected, and can only start over.
    if (action !== 'reconnect' && (adapter.isOn || !Object.hasOwn(KNOWN, platform))) {
      return reply(400, { error: 'unsupported platform' });
    }
    // Must come first: restart is given only the name, not the new setting.
    store.updateConnections(patch);
    if (action === 'reconnect') hub.connections.restart(platform);
    else hub.connections.apply(patch);
    return {
      ok: true,
      platform,
      action,
      status: hub.connections.status(platform),
      connections: store.safeConnections(),
    };
  });
}
