import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { TestPage } from './livePage.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Kick, startKick } from './services/kick.ts';
import { type Sendaro, startSendaro } from './services/sendaro.ts';
import { startTwitch, type Twitch } from './services/twitch.ts';

let sendaro: Sendaro;
let twitch: Twitch;
let kick: Kick;
let app: RunningServer;
let page: TestPage;

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
beforeAll(async () => {
  [sendaro, twitch, kick] = await Promise.all([startSendaro(), startTwitch(), startKick()]);
  const { state, connect } = sendaro.account;
  // The service's own app at Twitch.
  state.keyOf = ({ platform, name }) => keyOf(platform, name);
  for (const name of ['Streamer', 'Second'])
    connect('twitch', name, { accountId: twitch.state.userOf(name).id });
  for (const name of ['Streamer', 'Elk'])
    connect('kick', name, { accountId: String(kick.state.personOf(name).id) });
  app = await startServer({
    services: { ...twitch.services, ...kick.services },
    prepare(store) {
      store.setRelayCloud(state.signIn);
      store.updateConnections({ kick: { enabled: true, channel: 'Streamer' } });
    },
  });
  page = await app.openPage();
});
afterAll(async () => {
  page.socket.close();
  await app.end();
  await Promise.all([sendaro.stop(), twitch.stop(), kick.stop()]);
});

/** A key that the platform takes, as the service would get one there. */
function keyOf(platform: string, name: string) {
  const token = `lent-${platform}-${name}`;
  const scopes = ['chat:read'];
  if (platform === 'twitch') {
    twitch.state.tokens.set(token, { user: twitch.state.userOf(name), clientId: 'service', scopes });
  } else kick.state.keys.set(token, { user: kick.state.personOf(name), scopes: '' });
  return {
    token,
    expiresAt: Date.now() + 3_600_000,
    scopes,
    clientId: platform === 'twitch' ? 'service' : '',
  };
}
const lines = () =>
  page
    .of('chat')
    .map(({ message }) => `${message.channelName} (${message.channelId}) ${message.user}: ${message.text}`);

test('reads every channel that the account lends, and says which one a line came from', async () => {
  await expect
    .poll(() => page.of('auth').at(-1)?.twitchAuth)
    .toMatchObject({
      connected: true,
      fromAccount: true,
      user: { login: 'streamer' },
    });
  const isHeard = (name: string) =>
    twitch.events.subscriptions.some(
      ({ type, condition }) =>
        type === 'channel.chat.message' && condition.broadcaster_user_id === twitch.state.userOf(name).id,
    );
  await expect
    .poll(() => [isHeard('Streamer'), isHeard('Second'), kick.chat.listening()])
    .toEqual([true, true, 2]);

  twitch.chat({ user: 'Ann', text: 'one' });
  twitch.chat({
    user: 'Bob',
    text: 'two',
    fields: { broadcaster_user_id: twitch.state.userOf('Second').id },
  });
  kick.chat.say({ user: 'Cleo', text: 'three', channel: 'Elk' });
  await expect
    .poll(() => lines().sort())
    .toEqual([
      'Elk (kick-elk) Cleo: three',
      'Second (twitch-second) Bob: two',
      'Streamer (twitch-streamer) Ann: one',
    ]);

  const { here, connections } = await app.request('GET /api/account-connections');
  expect(connections.filter(({ running }) => running)).toHaveLength(4);
  expect(here.twitch).toMatchObject({ from: 'account', name: 'Streamer' });
  app.store.flushNow();
  const seen =
    readFileSync(`${app.userData}/config.json`, 'utf8') + JSON.stringify([page.frames, connections]);
  expect(seen).not.toContain('lent-');
  expect(seen).not.toContain(sendaro.account.state.signIn.token);
});

test('a Connect button signs in through the account, and another channel joins', async () => {
  const { account } = sendaro;
  expect(await app.request('POST /api/kick/auth/start')).toEqual({
    ok: true,
    viaAccount: true,
    code: 'OWL-42',
  });
  expect(app.opened.at(-1)).toBe(`${sendaro.address}/connect/sign-in-1`);
  account.finishSignIn(account.connect('kick', 'Fox', { accountId: String(kick.state.personOf('Fox').id) }));
  await expect
    .poll(() => page.of('accountConnections').at(-1)?.accountConnections.lastSignIn?.name)
    .toBe('Fox');
  await expect.poll(() => kick.chat.listening()).toBe(3);
  const refused = 'POST /api/account-connections/:platform/start';
  expect(await app.request(refused, {}, '/api/account-connections/tiktok/start')).toMatchObject({
    error: "That platform can't be kept in your Sendaro account.",
  });
});

test('Disconnect takes the channel out of the account, and all that ran with it ends', async () => {
  const answer = await app.request('POST /api/twitch/auth/disconnect');
  expect(answer).toMatchObject({ ok: true, twitchAuth: { connected: false, user: null } });
  expect(sendaro.account.state.connections.map(({ id }) => id)).not.toContain('twitch-streamer');
  expect(page.of('status').findLast(({ status }) => status.platform === 'twitch')?.status.state).toBe('idle');
  await expect.poll(() => twitch.events.sessions.size).toBe(1);

  const refused = await fetch(`${app.address}/api/account-connections/use/gone`, { method: 'POST' });
  expect([refused.status, await refused.json()]).toMatchObject([
    400,
    { error: 'That connection is gone from your Sendaro account.' },
  ]);
});
