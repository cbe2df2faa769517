import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { AccountPlatform } from '#shared/contract/accountConnections.ts';
import type { TestPage } from './livePage.ts';
import { type RunningServer, startServer } from './server.ts';
import { type Kick, startKick } from './services/kick.ts';
import { type Sendaro, startSendaro } from './services/sendaro.ts';
import { startTwitch, type Twitch } from './services/twitch.ts';
import { CHANNEL, startYoutube } from './services/youtube.ts';

let sendaro: Sendaro;
let twitch: Twitch;
let kick: Kick;
let youtube: Awaited<ReturnType<typeof startYoutube>>;
let app: RunningServer;
let page: TestPage;

/** What each platform knows of the channels that the account holds. */
const PLATFORMS: Record<
  AccountPlatform,
  { id(name: string): string; accept(token: string, name: string): void }
> = {
  twitch: {
    id: name => twitch.state.userOf(name).id,
    accept(token, name) {
      const user = twitch.state.userOf(name);
      twitch.state.tokens.set(token, { user, clientId: 'of the service', scopes: [] });
    },
  },
  kick: {
    id: name => String(kick.state.personOf(name).id),
    accept: (token, name) => void kick.state.keys.set(token, { user: kick.state.personOf(name), scopes: '' }),
  },
  youtube: { id: () => CHANNEL.id, accept: token => void youtube.state.tokens.add(token) },
};
const connect = (platform: AccountPlatform, name: string) =>
  sendaro.account.connect(platform, name, { accountId: PLATFORMS[platform].id(name) });

beforeAll(async () => {
  [sendaro, twitch, kick, youtube] = await Promise.all([
    startSendaro(),
    startTwitch(),
    startKick(),
    startYoutube(),
  ]);
  // Registers the token with the platform before lending it, or the platform would not know it.
  // Tokens read like `lent for twitch Second`, and their common start is what the first test
  // searches for when it looks for leaks.
  sendaro.account.state.keyOf = ({ platform, name }) => {
    const token = `lent for ${platform} ${name}`;
    PLATFORMS[platform as AccountPlatform].accept(token, name);
    return {
      token,
      expiresAt: Date.now() + 3_600_000,
      clientId: platform === 'twitch' ? 'of the service' : '',
    };
  };
  // The tests address a connection by platform and lower-case name, so this one is
  // `twitch-streamer`.
  connect('twitch', 'Streamer');
  connect('twitch', 'Second');
  connect('kick', 'Streamer');
  connect('kick', 'Elk');
  connect('youtube', CHANNEL.title);
  youtube.goLive();

  app = await startServer({
    services: { ...twitch.services, ...kick.services, ...youtube.services },
    prepare(store) {
      // Signs the app in to the account before it starts, so no test has to go through that
      // sign-in.
      store.setRelayCloud(sendaro.signIns.state.signIn);
      store.updateConnections({ kick: { enabled: true, channel: 'Streamer' }, youtube: { enabled: true } });
    },
  });
  page = await app.openPage();
});
afterAll(async () => {
  page.socket.close();
  await app.end();
  await Promise.all([sendaro, twitch, kick, youtube].map(service => service.stop()));
});

/**
 * Covers every chat line since the page was opened, so later tests also see the lines of earlier
 * ones. Sorted, because lines from different platforms arrive in no fixed order.
 */
const lines = () =>
  page
    .of('chat')
    .map(({ message }) => `${message.channelId} (${message.channelName}) ${message.user}: ${message.text}`)
    .sort();
/**
 * The newest status counts; undefined until the platform has sent one.
 */
const state = (platform: string) =>
  page.of('status').findLast(({ status }) => status.platform === platform)?.status.state;
/** The Twitch channels whose chat is read. */
const onTwitch = () =>
  twitch.events.subscriptions
    .filter(({ type, status }) => type === 'channel.chat.message' && status === 'enabled')
    .map(({ condition }) => twitch.state.users.find(({ id }) => id === condition.broadcaster_user_id)?.login)
    .sort();

test('reads every channel that the account lends, and says which one a line came from', async () => {
  // Waits until all five channels are being read, since a line said earlier could be missed.
  await expect
    .poll(() => [onTwitch(), kick.chat.listening(), state('youtube')])
    .toEqual([['second', 'streamer'], 2, 'connected']);
  twitch.chat({ user: 'Ann', text: 'one' });
  // Names the channel by its id; the line above goes without and lands in Streamer.
  twitch.chat({ user: 'Bob', text: 'two', fields: { broadcaster_user_id: PLATFORMS.twitch.id('Second') } });
  kick.chat.say({ user: 'Cleo', text: 'three', channel: 'Elk' });
  youtube.say('Dan', 'four');
  await expect
    .poll(lines)
    .toEqual([
      'kick-elk (Elk) Cleo: three',
      'twitch-second (Second) Bob: two',
      'twitch-streamer (Streamer) Ann: one',
      'youtube-night owl (Night Owl) Dan: four',
    ]);

  const { connections } = await app.request('GET /api/account-connections');
  expect(connections.map(({ running }) => running)).toEqual([true, true, true, true, true]);
  // Writes pending settings out, so that the file read next holds what the app would keep.
  app.store.flushNow();
  const seen =
    readFileSync(`${app.userData}/config.json`, 'utf8') + JSON.stringify([page.frames, connections]);
  // Neither a lent token nor the account's own may show up in the settings file, in what the page
  // received or in the answer about connections.
  for (const secret of ['lent for', sendaro.signIns.state.signIn.token]) expect(seen).not.toContain(secret);
});

test('a Kick channel that is switched off is read no more, and the next one goes on under its own name', async () => {
  // The first argument names the route by its pattern, the last is the real path with the id
  // filled in.
  const turn = (id: string, on: boolean) =>
    app.request(
      'POST /api/account-connections/enabled/:id',
      { on },
      `/api/account-connections/enabled/${id}`,
    );
  const say = (channel: string, text: string) => kick.chat.say({ user: 'Cleo', text, channel });
  await turn('kick-streamer', false);
  // Without this wait the next line could still reach the channel that is being switched off.
  await expect.poll(() => kick.chat.listening()).toBe(1);
  say('Streamer', 'into the void');
  say('Elk', 'five');
  // Said after the lost line, so its arrival shows that reading went on. The full list further
  // down then proves that `into the void` never came.
  await expect.poll(lines).toContain('kick-elk (Elk) Cleo: five');
  await turn('kick-streamer', true);
  await expect.poll(() => kick.chat.listening()).toBe(2);
  say('Streamer', 'six');
  say('Elk', 'seven');
  await expect
    .poll(() => lines().filter(line => line.startsWith('kick')))
    .toEqual([
      'kick-elk (Elk) Cleo: five',
      'kick-elk (Elk) Cleo: seven',
      'kick-elk (Elk) Cleo: three',
      'kick-streamer (Streamer) Cleo: six',
    ]);
  // Switches both off and on again in the opposite order to before, which must bring back both.
  // The next test counts on these two when it expects three.
  await turn('kick-elk', false);
  await turn('kick-streamer', false);
  await expect.poll(() => kick.chat.listening()).toBe(0);
  await turn('kick-streamer', true);
  await turn('kick-elk', true);
  await expect.poll(() => kick.chat.listening()).toBe(2);
});

test('a Connect button signs in through the account, and one more channel joins', async () => {
  // Neither a client of one's own nor one of the app's is needed for that.
  const { keyAccounts } = (await app.request('GET /api/relay/status')).status;
  expect(Object.values(keyAccounts).map(({ setup }) => setup)).toEqual(['', '', '']);
  const answer = await app.request('POST /api/kick/auth/start');
  expect(answer).toEqual({ ok: true, viaAccount: true, code: 'OWL-42' });
  expect(app.opened).toEqual([`${sendaro.address}/connect/sign-in-1`]);
  // Adds Fox to the account and reports the sign-in as done, which takes the Kick chats from two
  // to three.
  sendaro.account.finishSignIn(connect('kick', 'Fox'));
  await expect.poll(() => kick.chat.listening()).toBe(3);
  await expect
    .poll(() => page.of('accountConnections').at(-1)?.accountConnections)
    .toMatchObject({ signingIn: null, lastSignIn: { state: 'done', name: 'Fox' } });
});

test('Disconnect takes the channel out of the account, and the others go on', async () => {
  const answer = await app.request('POST /api/twitch/auth/disconnect');
  expect(answer).toMatchObject({ ok: true, twitchAuth: { connected: false, user: null } });
  expect(sendaro.account.state.connections.map(({ id }) => id)).not.toContain('twitch-streamer');
  // The platform's status turns `idle` although the chat of Second is still read.
  await expect.poll(() => [onTwitch(), state('twitch')]).toEqual([['second'], 'idle']);

  // Using the removed connection again has to fail with 400 and a message, not bring it back.
  const gone = await fetch(`${app.address}/api/account-connections/use/twitch-streamer`, { method: 'POST' });
  expect([gone.status, await gone.json()]).toMatchObject([
    400,
    { error: 'That connection is gone from your Sendaro account.' },
  ]);
});

test('signed out of the account, the app lets go of all that was lent', async () => {
  // Changes the token on the account's side only, so the one the app holds no longer fits.
  sendaro.signIns.state.signIn.token = 'of another sign-in';
  const look = () => app.request('GET /api/account-connections', {}, '/api/account-connections?fresh=1');
  // The connections are gone at once, but YouTube still counts as lent while its broadcast runs;
  // `from` empties only after the broadcasts have ended.
  expect(await look()).toMatchObject({
    signedIn: false,
    connections: [],
    here: { youtube: { from: 'account' } },
  });
  // A running stream ends with what it began with.
  for (const broadcast of youtube.state.broadcasts) broadcast.live = false;
  await expect.poll(look).toMatchObject({ here: { youtube: { from: '' } } });
  // One Kick chat is still listened to while the check below finds no Kick sign-in, so reading it
  // does not depend on one.
  await expect
    .poll(() => [onTwitch(), kick.chat.listening(), state('youtube')])
    .toEqual([[], 1, 'needs_auth']);
  expect(page.of('kickAuth').at(-1)?.kickAuth).toMatchObject({ connected: false, user: null });
});
