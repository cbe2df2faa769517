import { createHash } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatMessage } from '#shared/records.ts';
import type { Tokens } from '#shared/settings/signIns.ts';
import { t } from '../../../src/i18n/node.ts';
import { type Kick, startKick } from '../../../test/services/kick.ts';
import { newUserData, storeIn } from '../../../test/store.ts';
import { until } from '../../../test/until.ts';
import { createKickAuth, SCOPES } from '../../connectors/kickAuth/index.ts';
import type { AccountSignIns } from '../../signIns/index.ts';
import { createKickAdapter } from '../kick.ts';
import { createKickApi } from './api.ts';
import { createKickFollows } from './follows.ts';
import { createKickSession } from './session.ts';
import { createKickSignIn } from './signIn.ts';
import { createFollowSubscription } from './subscription.ts';

let kick: Kick;
let here: Awaited<ReturnType<typeof start>>;
let now: number;
/**
 * Partial, so that a test supplies just the methods it needs.
 */
let account: Partial<AccountSignIns> | null;
let got: ChatMessage[];

async function start() {
  const { userData, remove } = newUserData();
  const store = storeIn(userData);
  store.init();
  store.updateKickAuth({ clientId: 'app', clientSecret: ' app-secret ' });
  const calls = createKickAuth({ addresses: kick.services, port: 14563, t });
  const broadcast = vi.fn();
  const session = createKickSession({
    store,
    kick: calls,
    // Read at each call, so a test can swap the account after everything is wired.
    account: () => account as AccountSignIns | null,
    broadcast,
    relay: kick.address,
    builtInClientId: '',
    now: () => now,
  });
  const subscription = createFollowSubscription({ store, session, kick: calls, now: () => now });
  // Retries start from 20 ms instead of a second, so a cut connection is back within a test.
  const follows = createKickFollows({
    session,
    subscription,
    relay: kick.address,
    onChat: message => void got.push(message),
    onWake: () => {},
    times: { retryMs: 20 },
  });
  return {
    store,
    session,
    follows,
    broadcast,
    api: createKickApi({ session, kick: calls, t }),
    signIn: createKickSignIn({
      store,
      session,
      follows,
      subscription,
      kick: calls,
      account: () => account as AccountSignIns | null,
    }),
    stop() {
      // First, so that no reconnect asks for a key once the store is closed.
      follows.stop();
      store.close();
      remove();
    },
  };
}

beforeEach(async () => {
  now = 1_800_000_000_000;
  account = null;
  got = [];
  kick = await startKick();
  // Needs the addresses of the Kick started just before.
  here = await start();
});
afterEach(async () => {
  // Before Kick stops, or the cut connection would set off reconnects.
  here.stop();
  await kick.stop();
});

const asked = (path: string) => kick.requests.filter(request => request.path === path);
/** Signed in since now, with an hour to go. */
function signedIn(tokens: Partial<Tokens> = {}) {
  const { id, name, picture } = kick.state.me;
  // Written straight to the store, without Kick's page. `tokens` replaces single values, such as
  // `expires_in: 0` for a key that has already run out.
  here.store.updateKickAuth({
    tokens: { access_token: 'key', refresh_token: 'refresh', expires_in: 3600, obtained_at: now, ...tokens },
    scope: SCOPES.join(' '),
    user: { userId: String(id), name, avatarUrl: picture },
  });
}
/** The streamer agrees on Kick's page, which sends a code back. */
function agree() {
  const code = `code-${kick.state.codes.size}`;
  // The S256 challenge of PKCE: only `complete` with the word "verifier" matches it.
  const challenge = createHash('sha256').update('verifier').digest('base64url');
  // The port has to be the one given to `createKickAuth`.
  kick.state.codes.set(code, { challenge, redirect: 'http://localhost:14563/kick-callback' });
  return code;
}

test('a key is renewed just before it runs out, once for everybody who waits', async () => {
  signedIn();
  // Of 3,600 seconds 61 are left, and the old key still serves. Two more leave 59, and it is
  // renewed.
  now += 3_539_000;
  expect(await here.session.token()).toBe('key');
  now += 2000;
  const [one, other] = await Promise.all([here.session.token(), here.session.token()]);
  expect(one).toBe(other);
  expect(kick.state.keys.has(one!)).toBe(true);
  // Both callers waited for the same request.
  expect(asked('/oauth/token')).toHaveLength(1);
  expect(here.store.kickAuth.tokens).toMatchObject({ obtained_at: now, expires_in: 7200 });
  // A clock that was set back by a day.
  now -= 86_400_000;
  // The key now seems to be obtained a day in the future, so its age says nothing and it is
  // renewed.
  expect(await here.session.token()).not.toBe(one);
});

test('a refused sign-in is left alone for a while, shown as expired, and healed by a new one', async () => {
  signedIn({ expires_in: 0 });
  // Kick knows no refresh key any more and refuses the renewal.
  kick.state.refreshKeys.clear();
  // Asked one after the other: the second answer comes from the remembered refusal, without a
  // request.
  expect([await here.session.token(), await here.session.token()]).toEqual([null, null]);
  expect(asked('/oauth/token')).toHaveLength(1);
  // The tokens stay stored, so it still counts as connected, only expired.
  expect(here.broadcast).toHaveBeenLastCalledWith('kickAuth', {
    kickAuth: expect.objectContaining({ connected: true, authExpired: true }),
  });
  now += 300_000;
  await here.session.token();
  expect(asked('/oauth/token')).toHaveLength(2);
  // Another refresh key means another sign-in, to which the old refusal doesn't apply.
  signedIn({ refresh_token: 'other' });
  expect(here.session.view().authExpired).toBe(false);

  // Kick out of reach says nothing about the sign-in.
  signedIn({ refresh_token: 'third', expires_in: 0 });
  kick.trouble('/oauth/token', { status: 502 });
  expect(await here.session.token()).toBeNull();
  expect(here.session.view().authExpired).toBe(false);
  kick.trouble('/oauth/token', null);
  kick.state.refreshKeys.set('third', { user: kick.state.me, scopes: '' });
  // Ten seconds are enough after an outage; after the refusal above the test lets five minutes
  // pass.
  now += 10_000;
  expect(await here.session.token()).not.toBeNull();
});

test('a renewal that comes late revives no sign-out and overwrites no new sign-in', async () => {
  // Keeps the renewal under way long enough for the sign-out or the new sign-in to overtake it.
  kick.trouble('/oauth/token', { delayMs: 50 });
  signedIn({ expires_in: 0 });
  const late = here.session.token();
  await here.signIn.disconnect();
  expect(await late).toBeNull();
  expect(here.store.kickAuth.tokens).toBeNull();

  // Makes the refresh key valid, so this renewal succeeds and would have something to overwrite
  // with.
  kick.state.refreshKeys.set('refresh', kick.state.keys.get('key')!);
  signedIn({ expires_in: 0 });
  const later = here.session.token();
  signedIn({ access_token: 'new', refresh_token: 'newer' });
  // The late caller gets the key of the new sign-in, not the one just renewed.
  expect(await later).toBe('new');
});

test('after a sign-in nothing of the one before is left, even when Kick can’t say who it is', async () => {
  signedIn();
  // If this user were kept, messages would go to channel 9 with the new streamer's key.
  here.store.updateKickAuth({ user: { userId: '9', name: 'Somebody else', avatarUrl: '' } });
  kick.trouble('/public/v1/users', { status: 500 });
  expect(await here.signIn.complete(agree(), 'verifier')).toBeNull();
  expect(here.session.view()).toMatchObject({ connected: true, user: null, canEditStreamInfo: true });
  // There is a key but no known channel, and posting needs both.
  await expect(here.api.sendChat('hi')).rejects.toThrow('kick not connected');

  kick.trouble('/public/v1/users', null);
  // The session asks Kick again who is signed in, now with success, and keeps the answer.
  await here.api.sendChat('hi');
  expect(asked('/public/v1/chat').at(-1)?.body).toMatchObject({ broadcaster_user_id: kick.state.me.id });
  expect(here.session.view().user?.name).toBe('Streamer');
});

test('another Kick app ends the sign-in made with the old one, but not a borrowed one', () => {
  signedIn();
  // The tokens belong to the app that obtained them, so even a change of the secret alone drops
  // them.
  here.signIn.changeApp({ clientSecret: '' });
  expect(here.session.view()).toMatchObject({
    connected: false,
    hasClientId: true,
    hasSecret: false,
    user: null,
  });
  signedIn({ fromAccount: '7' });
  here.store.updateKickAuth({ subscriptionId: 'old' });
  // The borrowed tokens stay, but the subscription made with the former app no longer counts.
  here.signIn.changeApp({ clientId: 'other' });
  expect(here.session.view()).toMatchObject({
    connected: true,
    fromAccount: true,
    followEventsActive: false,
  });
});

test('a borrowed sign-in is renewed and ended by the account', async () => {
  signedIn({ fromAccount: '7', expires_in: 0 });
  // There is no account to renew it, so the stored key is returned although its time is up.
  expect(await here.session.token()).toBe('key');
  const disconnect = vi.fn(async () => true);
  account = { tokenFor: async () => 'lent', disconnect };
  expect(await here.session.token()).toBe('lent');
  await here.signIn.disconnect();
  expect(disconnect).toHaveBeenCalledWith('kick');
  // Without an account to pass it to, the sign-out happens here alone and is noted as
  // `accountOff`.
  account = null;
  await here.signIn.disconnect();
  expect(here.store.kickAuth).toMatchObject({ tokens: null, accountOff: true });
});

test('acts in the right channel, in whole minutes', async () => {
  // Posting looks for the channel first, deleting needs only a key, hence two different errors.
  await expect(here.api.sendChat('hi')).rejects.toThrow('kick not connected');
  await expect(here.api.deleteMessage('1')).rejects.toThrow('kick token unavailable');
  signedIn();
  const ann = kick.state.personOf('Ann');
  const minutesOf = async (seconds: number) => {
    await here.api.timeoutUser(String(ann.id), seconds);
    return kick.state.banned.get(ann.id)?.minutes;
  };
  // Rounded up with a minimum of one: 30 s gives 1 minute, 61 s gives 2, and zero or NaN gives 1.
  expect([await minutesOf(30), await minutesOf(61), await minutesOf(0), await minutesOf(Number.NaN)]).toEqual(
    [1, 2, 1, 1],
  );
  await here.api.banUser(String(ann.id), 'spam');
  // A ban is a timeout without a duration, so Kick gets no minutes.
  expect(kick.state.banned.get(ann.id)).toEqual({ minutes: null, reason: 'spam' });

  // A given account brings its own channel, so 55 is used although the streamer is signed in.
  await here.api.sendChat('hi', 'user', { token: 'key', broadcaster: '55' });
  expect(asked('/public/v1/chat').at(-1)?.body).toMatchObject({ broadcaster_user_id: 55 });
  // Never in the first channel instead.
  await expect(here.api.sendChat('hi', 'user', { token: 'key', broadcaster: '' })).rejects.toThrow('missing');
});

test('posts and moderates for whoever is signed in, else says what is missing', async () => {
  const extra = { token: 'key', accountId: 55 };
  const { sendBlocked, sendChat, mod } = createKickAdapter({
    store: here.store,
    signedIn: here.session.connected,
    channelToRead: typed => typed,
    chat: { connect: async () => {}, disconnect() {} },
    api: here.api,
    // Just "2" is a further account; other ids lead back to the first one.
    extraAccount: async id => (id === '2' ? extra : null),
    t,
  });
  expect(sendBlocked!({})).toMatch(/^Kick isn't signed in/);
  expect(sendBlocked!({ channelId: '2' })).toBe('');
  await expect(sendChat!('hi', {})).rejects.toThrow('kick not connected');
  await expect(mod!.prepare('ban', {})).rejects.toMatchObject({ status: 401, logMessage: null });
  // The bot is asked for, yet the post goes out with type `user`.
  await sendChat!('hi', { channelId: '2', account: 'bot' });
  expect(asked('/public/v1/chat').at(-1)?.body).toMatchObject({ broadcaster_user_id: 55, type: 'user' });

  signedIn();
  const ann = String(kick.state.personOf('Ann').id);
  // An empty `channelId` means the first account, for which `prepare` returns null.
  const mine = await mod!.prepare('timeout', { channelId: '' });
  // No duration is given, so the usual 600 seconds apply, 10 minutes at Kick.
  await mod!.timeout!({ userId: ann }, mine);
  expect(kick.state.banned.get(Number(ann))?.minutes).toBe(10);
  await mod!.unban!({ userId: ann }, mine);
  expect(kick.state.banned.size).toBe(0);
  await expect(mod!.ban!({}, mine)).rejects.toMatchObject({ status: 400, message: 'userId required' });
  await expect(mod!.deleteMessage!({}, mine)).rejects.toMatchObject({ message: 'messageId required' });
});

test('edits stream info where the sign-in allows it, and only to a category that was surely meant', async () => {
  expect(here.api.streamInfoUnavailable()).toBe('Connect Kick in Platforms first.');
  signedIn();
  expect(here.api.streamInfoUnavailable()).toBe('');
  // An empty title is a change too and is sent. The names returned are the app's own, not Kick's
  // `stream_title` and the like.
  expect(await here.api.updateChannelInfo({ title: '', category: 'fortnite', tags: ['a'] })).toEqual({
    updated: ['title', 'category', 'tags'],
  });
  // It throws before the update, so the title "New" isn't set either, as the next check shows.
  await expect(here.api.updateChannelInfo({ title: 'New', category: 'Chess' })).rejects.toThrow(
    'Kick has no category close to "Chess". Pick one from the Kick list.',
  );
  expect(await here.api.getChannelInfo()).toMatchObject({ title: '', category: 'Fortnite', tags: ['a'] });
  // The name is compared with the channel of whoever is signed in, ignoring case.
  expect(await here.api.ownChannel('ann')).toBeNull();
  expect(await here.api.ownChannel('STREAMER')).toMatchObject({ isLive: false, startedAt: 0 });
  expect(await here.api.getStreamKey()).toEqual({
    key: kick.state.streamKey,
    server: 'rtmps://ingest.test/app',
  });

  // Still signed in, but without the scopes for editing and for the stream key.
  here.store.updateKickAuth({ scope: '' });
  expect(here.api.streamInfoUnavailable()).toMatch(/^Reconnect Kick/);
  await expect(here.api.getStreamKey()).rejects.toThrow(/^Reconnect Kick/);
});

test('every follow comes with its name, also those of the time away', async () => {
  const names = () => got.map(({ user }) => user);
  await here.signIn.complete(agree(), 'verifier');
  // Both are needed: the open socket, and the subscription that makes Kick send follows.
  await until(() => kick.relay.listeners.size === 1 && here.session.followsAreNamed());
  kick.follow('Ann');
  await until(() => got.length === 1);
  expect(got[0]).toMatchObject({ type: 'follow', user: 'Ann', avatarUrl: 'https://pictures.test/ann.png' });

  // Bob follows while nobody listens; the relay holds it until the reconnect.
  kick.relay.cut();
  kick.follow('Bob');
  await until(() => got.length === 2);
  // The first two are dropped. The empty object counts as a follow without a name, the third in
  // the list.
  for (const socket of kick.relay.listeners) for (const text of ['no JSON', '[]', '{}']) socket.send(text);
  await until(() => got.length === 3);
  expect(names()).toEqual(['Ann', 'Bob', '']);
  expect(got[2]).toMatchObject({ anonymous: true });

  here.follows.start();
  await until(() => kick.relay.listeners.size === 1);
  // Starting again found the existing subscription and made no second one.
  expect(kick.state.subscriptions).toHaveLength(1);
  await here.signIn.disconnect();
  await until(() => kick.state.subscriptions.length === 0 && kick.relay.listeners.size === 0);
  expect(here.session.view()).toMatchObject({ connected: false, followEventsActive: false });
});

test('follows are counted another way once Kick refuses to renew the sign-in', async () => {
  await here.signIn.complete(agree(), 'verifier');
  await until(() => kick.relay.listeners.size === 1 && here.session.followsAreNamed());
  kick.state.refreshKeys.clear();
  // Past the end of the key, so it has to be renewed, which Kick now refuses.
  now += 8_000_000;
  expect(await here.session.token()).toBeNull();
  expect(here.session.followsAreNamed()).toBe(false);
  // Where the relay still tells of one, it would count twice.
  kick.follow('Ann');
  await here.signIn.complete(agree(), 'verifier');
  await until(() => kick.relay.listeners.size === 1 && here.session.followsAreNamed());
  kick.follow('Bob');
  await until(() => got.length);
  // Ann's follow was dropped while the sign-in was expired; Bob's came after the new one.
  expect(got.map(({ user }) => user)).toEqual(['Bob']);
});

test('with a borrowed sign-in the streamer’s own Kick app asks for the follows of its channel', async () => {
  signedIn({ fromAccount: '7' });
  // A subscription for another channel, which must not be taken for the streamer's.
  kick.state.subscriptions.push({ id: 'other', event: 'channel.followed', broadcaster_user_id: 9 });
  here.follows.start();
  const { state } = kick;
  await until(() => here.store.kickAuth.subscriptionId);
  const { subscriptionId: id } = here.store.kickAuth;
  expect(state.subscriptions[1]).toMatchObject({ id, broadcaster_user_id: state.me.id });
});

test('without the Kick app’s secret no follows are asked for', () => {
  signedIn();
  here.store.updateKickAuth({ clientSecret: '' });
  here.follows.start();
  // `start` gives up before it opens a socket or asks Kick for anything.
  expect(kick.requests).toEqual([]);
});
