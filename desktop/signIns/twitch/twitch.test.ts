/*
 * Runs the Twitch sign-in against a test Twitch service and a running hub, with readers that
 * merely record what they were started with. Tests drive it from both ends: through the sign-in's
 * own methods, and by calling the callbacks that the readers were given, as a live connection
 * would. They then look at the store, the hub's status, the frames a page received and the
 * recorded readers. Scope checks run in the background after each start, so effects that come from
 * a verdict are polled for.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startHub } from '../../../test/hub.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';
import { createTwitchAuth, OPTIONAL_SCOPES, SCOPES } from '../../connectors/twitchAuth.ts';
import type { AccountSignIns } from '../index.ts';
import { createTwitchSignIn } from './index.ts';
import type { Readers } from './reading.ts';

type Config<Reader extends keyof Readers> = Parameters<Readers[Reader]['start']>[0];

/**
 * Shared by the tests and set up anew before each one, so no key, account or start count carries
 * over.
 */
let twitch: Twitch;
let running: Awaited<ReturnType<typeof startHub>>;
let page: Awaited<ReturnType<typeof running.openPage>>;
/**
 * Null stands for an account that can't be asked. Tests set it before or after `start()`, since it
 * is read at each call.
 */
let account: Partial<AccountSignIns> | null;
/** What runs right now, each with what it was started with. */
let reading: { events?: Config<'events'>; clips?: Config<'clips'>; presence?: Config<'presence'> };
/**
 * `reading` shows just the latest start, so a restart with the same settings is visible in this
 * count alone.
 */
let eventStarts: number;

beforeEach(async () => {
  // Twitch comes up first because the hub needs its address for the relay. The teardown goes the
  // other way round.
  twitch = await startTwitch();
  running = await startHub({ relay: twitch.address });
  page = await running.openPage();
  account = null;
  reading = {};
  eventStarts = 0;
});
afterEach(async () => {
  page.socket.close();
  await running.stop();
  await twitch.stop();
});

/**
 * Events and clips are ended with `close`, presence with `stop`, so each reader offers both names
 * for the same removal. An entry missing from `reading` therefore means that the reader is not
 * running.
 */
function reader<Name extends keyof Readers>(name: Name) {
  const stop = () => void delete reading[name];
  return {
    start(config: Config<Name>) {
      if (name === 'events') eventStarts++;
      Object.assign(reading, { [name]: config });
    },
    close: stop,
    stop,
  };
}

function start() {
  const { hub, store } = running;
  // Store, hub and auth are the real ones, with auth pointed at the test service. Only readers,
  // account, failure notes and translation are replaced.
  return createTwitchSignIn({
    store,
    hub,
    config: { TWITCH_CLIENT_ID: 'client', CHAT_RELAY_URL: twitch.address },
    auth: createTwitchAuth({ addresses: twitch.services }),
    scopes: { required: SCOPES, optional: OPTIONAL_SCOPES },
    readers: { events: reader('events'), clips: reader('clips'), presence: reader('presence') },
    // A function and not the value, so that a test can swap the account after the sign-in was
    // made.
    account: () => account as AccountSignIns | null,
    noteFail: () => true,
    // Texts come back untranslated, which lets the tests match the English messages.
    t: text => text,
  });
}
const state = () => running.hub.connections.status('twitch')?.state;
const lastView = () => page.of('auth').at(-1)?.twitchAuth;
/**
 * Copies the entry of 'key' and overrides some fields. It must be called while 'key' still exists,
 * so before a test deletes it.
 */
const newKey = (token: string, fields: object = {}) =>
  twitch.state.tokens.set(token, { ...twitch.state.tokens.get('key')!, ...fields });

test('a new sign-in is saved, shown and used, and a sign-out ends all that ran with it', async () => {
  const { store } = running;
  // Begins with a borrowed key, to show that a sign-in made here replaces the account's key
  // together with its client.
  store.updateTwitchAuth({
    tokens: { access_token: 'old', fromAccount: 'conn-1', clientId: 'the service' },
  });
  const signIn = start();
  expect(signIn.clientId()).toBe('the service');

  expect(await signIn.completeAuth('key')).toEqual({
    user_id: twitch.state.me.id,
    login: 'streamer',
    display_name: 'Streamer',
  });
  expect(store.twitchAuth.tokens).toEqual({
    access_token: 'key',
    expires_in: 5_000_000,
    obtained_at: expect.any(Number),
  });
  expect(signIn.clientId()).toBe('client');
  await page.got('auth');
  expect(lastView()).toMatchObject({ connected: true, fromAccount: false, hasClientId: true });
  // Searches for the quoted value: a key sent to a page would appear as "key" in some frame.
  expect(JSON.stringify(page.frames)).not.toContain('"key"');

  expect(reading).toMatchObject({
    events: { clientId: 'client', userId: twitch.state.me.id },
    clips: { clientId: 'client' },
    presence: { channelLogin: 'streamer' },
  });
  expect(await reading.events?.getToken()).toBe('key');

  await signIn.signOut();
  expect(reading).toEqual({});
  expect([store.twitchAuth.tokens, store.twitchAuth.user, state()]).toEqual([null, null, 'idle']);
  // `signOut` revokes last and waits for it, so the key is already gone at Twitch here.
  expect(twitch.state.tokens.has('key')).toBe(false);
});

test('a key that Twitch does not confirm, or that was made for others, changes nothing', async () => {
  const { store } = running;
  // A deep copy, so that the comparison at the end holds even if the stored object were changed in
  // place.
  const before = structuredClone(store.twitchAuth);
  const signIn = start();
  await expect(signIn.completeAuth('unknown')).rejects.toThrow("Twitch didn't confirm the login");
  // No answer is no refusal.
  twitch.trouble('/oauth2/validate', { status: 503 });
  await expect(signIn.completeAuth('key')).rejects.toThrow('HTTP 503');
  twitch.trouble('/oauth2/validate', null);
  newKey('theirs', { clientId: 'another app' });
  // The stored client is 'client' and Twitch names 'another app', so the key is refused before its
  // user is looked up.
  await expect(signIn.completeAuth('theirs')).rejects.toThrow('Client ID mismatch');
  const { users } = twitch.state;
  // The validation and `/users` now name different ids. The bot's sign-in skips the client check,
  // but not this one.
  twitch.answer('GET /helix/users', () => ({ body: { data: [{ ...users[0], id: '666' }] } }));
  await expect(signIn.completeAuth('key')).rejects.toThrow('token/user mismatch');
  await expect(signIn.completeBotAuth('key')).rejects.toThrow('token/user mismatch');
  expect(store.twitchAuth).toEqual(before);
  expect(store.twitchBotAuth.tokens).toBeNull();

  twitch.trouble('/helix/users', { status: 500 });
  // A failing `/users` doesn't stop a sign-in: the name falls back to the login from the
  // validation, hence 'streamer' in lower case.
  expect(await signIn.completeBotAuth('key')).toMatchObject({ display_name: 'streamer' });
  expect(signIn.botAuthSnapshot().connected).toBe(true);
  expect(store.twitchAuth).toEqual(before);
});

test('an expired key is found out, and the next sign-in mends everything', async () => {
  const { store } = running;
  const signIn = start();
  await signIn.completeAuth('key');
  // Lacks the first required scope, which the view has to report further down.
  newKey('next', { scopes: SCOPES.slice(1) });
  twitch.state.tokens.delete('key');

  await signIn.refreshTwitchScopeGap();
  expect(state()).toBe('needs_auth');
  // A refused key closes events at once, without waiting for the reader to notice.
  expect(reading.events).toBeUndefined();
  expect(signIn.gap()).toMatchObject({ tokenInvalid: true, deadToken: 'key' });
  // Twitch's troubles are no verdict.
  twitch.trouble('/oauth2/validate', { status: 503 });
  await signIn.refreshTwitchScopeGap();
  expect(signIn.gap().tokenInvalid).toBe(true);
  twitch.trouble('/oauth2/validate', null);

  const before = eventStarts;
  await signIn.completeAuth('next');
  // Two starts: one by `completeAuth`, the other when the check in the background clears the
  // refused key and applies the events again. That second start's own check finds nothing changed,
  // so it ends there.
  await expect.poll(() => eventStarts).toBe(before + 2);
  await expect.poll(lastView).toMatchObject({
    tokenInvalid: false,
    missingScopes: [SCOPES[0]],
    optionalMissingScopes: OPTIONAL_SCOPES,
  });

  // Without a key the view blanks the missing scopes, whatever the last check had found.
  store.updateTwitchAuth({ tokens: null });
  expect(signIn.safeAuthSnapshot()).toMatchObject({ connected: false, missingScopes: [] });
});

test('a late verdict on an old key says nothing of the one that replaced it', async () => {
  const signIn = start();
  await signIn.completeAuth('key');
  await signIn.refreshTwitchScopeGap();
  newKey('new');
  const answers: (() => void)[] = [];
  twitch.state.tokens.delete('key');
  // Holds each validation until the test releases it, so that the key can be replaced while the
  // question is still open.
  twitch.answer('GET /oauth2/validate', async () => {
    await new Promise<void>(resolve => answers.push(resolve));
    return { status: 401 };
  });
  const asked = signIn.refreshTwitchScopeGap();
  // Wait until the question about 'key' has reached Twitch; replacing the key earlier would ask
  // about 'new' instead.
  await expect.poll(() => answers.length).toBe(1);
  running.store.updateTwitchAuth({ tokens: { access_token: 'new' } });
  answers[0]!();
  await asked;
  // The 401 was for 'key' while 'new' is stored, so the check drops it and the earlier verdict
  // stands.
  expect(signIn.gap().tokenInvalid).toBe(false);
  expect(reading.events).toBeDefined();
});

test('an account that can’t lend another key right now ends no sign-in, and its next key brings Twitch back', async () => {
  const { store } = running;
  const user = { user_id: '100', login: 'streamer', display_name: 'Streamer' };
  store.updateTwitchAuth({ user, tokens: { access_token: 'stale', fromAccount: 'c', clientId: 'client' } });
  // The account answers but has no key to give: the check notes that one is owed and gives no
  // verdict.
  account = { tokenFor: async () => null };
  const signIn = start();
  await signIn.applyTwitchEvents();
  // For a borrowed key, a reader's needs_auth is passed on as 'reconnecting', because the account
  // may still lend another one.
  reading.events!.onStatus({ platform: 'twitch_events', state: 'needs_auth', error: 'signed out' });
  await signIn.refreshTwitchScopeGap();
  expect([signIn.gap().tokenInvalid, state()]).toEqual([false, 'reconnecting']);

  const before = eventStarts;
  store.updateTwitchAuth({ tokens: { access_token: 'key', fromAccount: 'c' } });
  // The owed key makes `keyLent` check again, and the good verdict then counts as a renewal, which
  // starts the events once more.
  await signIn.keyLent();
  await expect.poll(() => eventStarts).toBe(before + 1);
});

test('a refused key that was lent by the account is renewed there, and chat and events go on with the new one', async () => {
  const { store } = running;
  const user = { user_id: '100', login: 'streamer', display_name: 'Streamer' };
  store.updateTwitchAuth({ user, tokens: { access_token: 'stale', fromAccount: 'c', clientId: 'client' } });
  const disconnect = vi.fn(async () => true);
  account = {
    disconnect,
    // Stores the new key before returning it, which the check relies on: it ignores a verdict on a
    // key that is not the stored one.
    async tokenFor(_platform, force) {
      if (force) store.updateTwitchAuth({ tokens: { access_token: 'key', fromAccount: 'c' } });
      return store.twitchAuth.tokens!.access_token;
    },
  };
  const signIn = start();
  await signIn.refreshTwitchScopeGap();
  expect(signIn.gap()).toMatchObject({ tokenInvalid: false, missingScopes: [] });
  expect(await signIn.twitchToken()).toBe('key');
  // Nothing had been started before, so this first start comes from the renewal itself.
  await expect.poll(() => eventStarts).toBe(1);

  store.updateTwitchAuth({ tokens: { access_token: 'stale again', fromAccount: 'c' } });
  reading.events!.onStatus({ platform: 'twitch_events', state: 'needs_auth', error: 'signed out' });
  await expect.poll(() => eventStarts).toBe(2);
  expect(await reading.events!.getToken()).toBe('key');

  store.updateTwitchAuth({ tokens: { access_token: 'stale once more', fromAccount: 'c' } });
  // The check renews the key and restarts the readers, so this callback belongs to an earlier run
  // and must not mark the bot as refused.
  await reading.presence!.onUserTokenRejected?.();
  await expect.poll(() => eventStarts).toBe(3);
  expect(running.hub.outbound.signIn.isRejected()).toBe(false);

  // Signs in anew while the account is still answering. `signOut` looks at the store again
  // afterwards and leaves the new sign-in running.
  disconnect.mockImplementationOnce(async () => {
    await signIn.completeAuth('key');
    return true;
  });
  await signIn.signOut();
  expect(disconnect).toHaveBeenCalledWith('twitch');
  // Signed in anew meanwhile.
  expect(reading.events).toBeDefined();

  store.updateTwitchAuth({ tokens: { access_token: 'key', fromAccount: 'c' } });
  account = null;
  await signIn.signOut();
  // With no account to ask, the borrowed sign-in is dropped here and marked as off. The key itself
  // is not revoked, since it is the account's.
  expect(store.twitchAuth).toMatchObject({ tokens: null, user: null, accountOff: true });
  expect(twitch.state.tokens.has('key')).toBe(true);
});

test('a saved sign-in without a name gets it from Twitch', async () => {
  const { store } = running;
  store.updateTwitchAuth({ tokens: { access_token: 'key' } });
  await start().applyTwitchEvents();
  expect(store.twitchAuth.user).toMatchObject({ login: 'streamer', display_name: 'Streamer' });
  expect(reading.events).toMatchObject({ userId: twitch.state.me.id });
});

test('a channel that was renamed has its new name everywhere', async () => {
  const { store } = running;
  const user = { user_id: twitch.state.me.id, login: 'oldname', display_name: 'OldName' };
  store.updateTwitchAuth({ tokens: { access_token: 'key' }, user });
  await start().applyTwitchEvents();
  // The first start still uses the old name. The check then learns the new one from the
  // validation, and the readers start again with it, which makes two starts.
  await expect.poll(() => reading.presence?.channelLogin).toBe('streamer');
  expect(store.twitchAuth.user).toMatchObject({ login: 'streamer', display_name: 'Streamer' });
  expect(eventStarts).toBe(2);
});

test('nothing runs while Twitch is switched off or paused', async () => {
  const { hub, store } = running;
  const signIn = start();
  await signIn.completeAuth('key');
  store.updateTwitchAuth({ eventsEnabled: false });
  await signIn.applyTwitchEvents();
  expect([reading, state()]).toEqual([{}, 'idle']);
  // Switched on again, so that the pause alone is what stops the readers next.
  store.updateTwitchAuth({ eventsEnabled: true });
  hub.join('service rules', { pauses: platform => platform === 'twitch' });
  await signIn.applyTwitchEvents();
  expect([reading, state()]).toEqual([{}, 'paused']);
});

test('hype trains reach the actions, votes their overlay, and a refused bot the bell', async () => {
  const { hub } = running;
  const heard: unknown[] = [];
  // Keys of the notices that are open now: added when raised, removed when settled.
  const open = new Set<string>();
  hub.join('the others', {
    on: {
      happened: event => void heard.push(event),
      twitchVote: (...vote) => void heard.push(vote),
      notice: ({ dedupKey = '' }) => void open.add(dedupKey),
      noticeSettled: key => void open.delete(key),
    },
  });
  const signIn = start();
  await signIn.completeAuth('key');
  // 1 of 3 gives round(100 × 1 / 3) = 33 percent. The empty event after it falls back to level 1,
  // total 0 and, having no goal, 0 percent.
  reading.events!.onHype?.('channel.hype_train.begin', { level: 2, total: 70, progress: 1, goal: 3 });
  reading.events!.onHype?.('channel.hype_train.progress', {});
  reading.events!.onPoll?.('channel.poll.begin', { id: 'p' });
  expect(heard).toMatchObject([
    { type: 'hype_train_begin', platform: 'twitch', user: '', level: 2, total: 70, percent: 33 },
    { type: 'hype_train_progress', level: 1, total: 0, percent: 0 },
    ['channel.poll.begin', { id: 'p' }],
  ]);

  const { presence } = reading;
  // Not awaited, as the reader wouldn't either; the notice follows once the check has found the
  // key itself valid.
  presence!.onUserTokenRejected?.();
  await expect.poll(() => [...open]).toEqual(['bot_signin:twitch']);
  expect(signIn.safeAuthSnapshot().botRejected).toBe(true);
  presence!.onUserTokenAccepted?.();
  expect([open.size, signIn.safeAuthSnapshot().botRejected]).toEqual([0, false]);

  // An expired sign-in has a notice of its own.
  twitch.state.tokens.delete('key');
  await presence!.onUserTokenRejected?.();
  expect(signIn.gap().tokenInvalid).toBe(true);
  // The refusal is still recorded, but raises no notice beside the one for the expired sign-in.
  expect(hub.outbound.signIn.isRejected()).toBe(true);
  expect([...open]).toEqual(['auth_fail:twitch']);
  // Nobody is signed in any more: there is nothing to sign in to again for.
  presence!.onUserTokenAccepted?.();
  await signIn.signOut();
  // `presence` still holds the callbacks of the run that `signOut` ended, so this late refusal is
  // ignored.
  await presence!.onUserTokenRejected?.();
  expect(hub.outbound.signIn.isRejected()).toBe(false);
});
