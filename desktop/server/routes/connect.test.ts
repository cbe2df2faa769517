/*
 * Runs the connect routes on a started hub and store, with small adapters that write each apply
 * call to one list. Hub, store and list are shared by the tests, and a test empties the list as it
 * checks it, so that the next one sees only its own calls.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startHub } from '../../../test/hub.ts';
import { serveRoutes } from '../../../test/routes.ts';
import { mountConnectRoutes } from './connect.ts';

let running: Awaited<ReturnType<typeof startHub>>;
let served: Awaited<ReturnType<typeof serveRoutes>>;
const reconcile = vi.fn(async () => {});
/** Each platform as it was told to be. */
const applied: string[] = [];

beforeAll(async () => {
  running = await startHub();
  const { hub, store } = running;
  for (const id of ['tiktok', 'kick'] as const) {
    hub.platforms.register({
      id,
      apply({ conn, onStatus }) {
        applied.push(`${id} ${conn.enabled ? 'on' : 'off'}`);
        // Reported at once, because the connect route reads the status right after apply without
        // waiting for it.
        onStatus({ platform: id, state: conn.enabled ? 'connecting' : 'idle' });
      },
    });
  }
  // Having isOn is what marks a platform as one that can't be switched by the route.
  hub.platforms.register({ id: 'twitch', isOn: () => true, apply: () => applied.push('twitch') });
  served = await serveRoutes(route =>
    mountConnectRoutes(route, {
      hub,
      store,
      account: () => ({ reconcile }) as never,
      crashLogger: { logFail: () => () => {} } as never,
    }),
  );
});
afterAll(async () => {
  await served.stop();
  await running.stop();
});

test('a saved connection is applied alone, and what was not sent stays', async () => {
  const { store } = running;
  store.updateConnections({ tiktok: { enabled: true, signApiKey: 'euler_0123456789' } });
  // The masked key must leave the stored one alone. 'made' is no known platform and kick's value
  // is no object, so both are dropped.
  const sent = { tiktok: { username: 'me', signApiKey: 'euler_••••••••6789' }, made: { up: 1 }, kick: 'on' };
  const { body } = await served.send('POST /api/connections', sent);
  expect(body.connections).toMatchObject({
    tiktok: { enabled: true, username: 'me', signApiKey: 'euler_••••••••6789' },
    kick: { enabled: false },
  });
  expect(store.connections.tiktok.signApiKey).toBe('euler_0123456789');
  expect(store.connections).not.toHaveProperty('made');
  // Only TikTok was applied: Kick is neither changed nor started again.
  expect(applied.splice(0)).toEqual(['tiktok on']);
  expect(reconcile).toHaveBeenCalledTimes(1);
});

test('one platform is switched, or started over, with the settings that it has', async () => {
  // The capitals check that the name is lowercased before the adapter is looked up.
  const connected = await served.send('POST /api/connect/KICK');
  expect(connected.body).toMatchObject({
    platform: 'kick',
    action: 'connect',
    status: { state: 'connecting' },
    connections: { kick: { enabled: true } },
  });
  await served.send('POST /api/connect/kick', { action: 'Reconnect' });
  await served.send('POST /api/connect/kick', { action: 'disconnect' });
  // Three requests give four calls: the reconnect is the 'kick off', 'kick on' in the middle.
  expect(applied.splice(0)).toEqual(['kick on', 'kick off', 'kick on', 'kick off']);
  // Signing in is what connects Twitch.
  for (const platform of ['twitch', 'constructor']) {
    // Twitch is refused because of its isOn. 'constructor' is a name that plain objects inherit,
    // and must not pass for a platform.
    const refused = await served.send(`POST /api/connect/${platform}`);
    expect([refused.status, refused.body.error]).toEqual([400, 'unsupported platform']);
  }
  expect(applied).toEqual([]);
});
