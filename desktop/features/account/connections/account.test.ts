import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Tokens } from '#shared/settings/signIns.ts';
import { t } from '../../../../src/i18n/node.ts';
import { type Sendaro, startSendaro } from '../../../../test/services/sendaro.ts';
import { newUserData, storeIn } from '../../../../test/store.ts';
import { createCloudLink } from '../../../connectors/cloudLink/index.ts';
import { createAccountConnections } from './index.ts';

const MINUTE = 60_000;

let sendaro: Sendaro;
let here: ReturnType<typeof start>;
let now: number;
let live: boolean;
/** The sign-ins made on this PC that no longer work. */
let dead: Set<string>;

function start() {
  const { userData, remove } = newUserData();
  const store = storeIn(userData);
  store.init();
  store.setRelayCloud(sendaro.signIns.state.signIn);
  store.updateConnections({ kick: { enabled: true }, youtube: { enabled: true } });
  const applied: string[] = [];
  const extrasChanged = vi.fn();
  const changed = vi.fn();
  // Looks in `dead` at each call, so a test can break a sign-in after `start` has run.
  const ownWorks = (platform: string) => () => !dead.has(platform);
  const account = createAccountConnections({
    store,
    cloud: createCloudLink({
      saved: () => store.relay.cloud,
      save: store.setRelayCloud,
      address: sendaro.address,
      version: '1.2.3',
      t,
    }),
    isLive: () => live,
    ownWorks: { twitch: ownWorks('twitch'), kick: ownWorks('kick'), youtube: ownWorks('youtube') },
    // Twitch counts as on at all times here; the others follow their switch in the store.
    platformOn: platform => platform === 'twitch' || store.connections[platform].enabled,
    applied: async platform => void applied.push(platform),
    lent: () => {},
    extrasChanged,
    changed,
    logFail: () => () => {},
    t,
    now: () => now,
    pollMs: 5,
  });
  return {
    ...account,
    store,
    applied,
    extrasChanged,
    changed,
    end() {
      account.stop();
      store.close();
      remove();
    },
  };
}

beforeEach(async () => {
  now = 1_800_000_000_000;
  live = false;
  dead = new Set();
  // Has to come before `start`, which reads the service's address and sign-in.
  sendaro = await startSendaro();
  let keys = 0;
  // The counter makes each key different, so a renewed key can be told from the old one. Keys last
  // 60 minutes on the test's own clock.
  sendaro.account.state.keyOf = ({ id }) => ({ token: `${id} ${++keys}`, expiresAt: now + 60 * MINUTE });
  here = start();
});
afterEach(async () => {
  here.end();
  await sendaro.stop();
});

/**
 * Looks up `sendaro` at each call, because every test gets a new one.
 */
const connect: Sendaro['account']['connect'] = (...channel) => sendaro.account.connect(...channel);
const asked = (end: string) => sendaro.requests.filter(({ path }) => path.endsWith(end)).length;
/** Made on this PC, for the channel of this name. */
function ownSignIn(name: string, tokens: Partial<Tokens> = {}) {
  here.store.updateKickAuth({
    tokens: { access_token: `own ${name}`, refresh_token: 'refresh', ...tokens },
    user: { userId: `${name.toLowerCase()}-id`, name, avatarUrl: '' },
    subscriptionId: 'follows',
  });
}
const key = () => here.store.kickAuth.tokens?.access_token ?? null;

test('without an account, or with a service that keeps no list, the PC’s own sign-ins work alone', async () => {
  ownSignIn('Owl');
  connect('kick', 'Owl');
  here.store.setRelayCloud(null);
  await here.tick();
  expect(here.view()).toMatchObject({ signedIn: false, active: false, here: { kick: { from: 'pc' } } });
  // A sign-in made on this PC is not handed out here: null means that the account lends no key.
  expect(await here.tokenFor('kick')).toBeNull();

  here.store.setRelayCloud(sendaro.signIns.state.signIn);
  sendaro.account.state.older = true;
  await here.tick();
  expect(here.view()).toMatchObject({ signedIn: true, active: false, older: true, problem: '' });
  // Then it is out of reach: what it lends, nobody takes for gone.
  sendaro.trouble('/api/connections/app', { status: 500 });
  await here.tick();
  expect(here.view()).toMatchObject({ active: false, older: true, problem: 'trouble' });
  expect([key(), here.applied]).toEqual(['own Owl', []]);
});

test('a working sign-in moves to the account’s connection of the same channel, but never mid-stream', async () => {
  ownSignIn('Owl');
  connect('kick', 'Other');
  const owl = connect('kick', 'Owl');
  live = true;
  await here.tick();
  // "Other" was connected first, yet Owl is announced for after the stream, since it is the
  // channel that the PC's own sign-in belongs to.
  expect(here.view().here.kick).toMatchObject({
    from: 'pc',
    name: 'Owl',
    inAccount: true,
    afterStream: 'Owl',
  });
  expect(key()).toBe('own Owl');

  live = false;
  await here.tick();
  expect(here.view().here.kick).toMatchObject({ from: 'account', connId: owl.id, afterStream: '' });
  // The whole sign-in is replaced and not just its token: the lifetime is the key's 60 minutes in
  // seconds, and the subscription made with the old sign-in is cleared.
  expect(here.store.kickAuth).toMatchObject({
    tokens: { access_token: expect.stringContaining(owl.id), expires_in: 3600, obtained_at: now },
    user: { userId: 'owl-id', name: 'Owl' },
    subscriptionId: null,
  });
  expect(here.applied).toEqual(['kick']);
});

test('one that no longer works is replaced even mid-stream, by the same channel alone', async () => {
  ownSignIn('Owl');
  connect('kick', 'Other');
  live = true;
  dead.add('kick');
  await here.tick();
  // The dead sign-in stays, because the account has only another channel to offer. Chat must not
  // change channel mid-stream.
  expect(key()).toBe('own Owl');
  connect('kick', 'Owl');
  await here.refresh();
  expect(here.view().here.kick).toMatchObject({ from: 'account', name: 'Owl' });
});

test('keys are renewed in time, once for all who ask, and the old one serves while the service is away', async () => {
  connect('kick', 'Owl');
  await here.tick();
  const first = key();
  // After 49 minutes the key has 11 left and is kept; after 51 it has 9 left and is renewed. The
  // renewal adds nothing to `applied`.
  now += 49 * MINUTE;
  await here.tick();
  expect(key()).toBe(first);
  now += 2 * MINUTE;
  await here.tick();
  expect(key()).not.toBe(first);
  expect(here.applied).toEqual(['kick']);

  // The key renewed at minute 51 now has 30 seconds left. Both callers want a new one at the same
  // moment and must share a single request.
  now += 59.5 * MINUTE;
  const before = asked('/app-key');
  const [one, other] = await Promise.all([here.tokenFor('kick'), here.tokenFor('kick')]);
  expect([one === other, asked('/app-key') - before]).toEqual([true, 1]);

  // Again 30 seconds are left, but now the service fails, so the old key is still given out. One
  // minute later it has been dead for 30 seconds and the answer is null, though the connection
  // stays chosen.
  now += 59.5 * MINUTE;
  sendaro.trouble('/api/connections/kick-owl/app-key', { status: 500 });
  expect(await here.tokenFor('kick')).toBe(one);
  expect(here.view().here.kick.error).toBe('trouble');
  now += MINUTE;
  expect(await here.tokenFor('kick')).toBeNull();
  expect(here.view().here.kick.from).toBe('account');
});

test('a key without an end counts for half an hour', async () => {
  sendaro.account.state.keyOf = () => ({ token: 'endless' });
  connect('kick', 'Owl');
  await here.tick();
  // 1800 seconds are the half hour assumed when the service names no end.
  expect(here.store.kickAuth.tokens).toMatchObject({ access_token: 'endless', expires_in: 1800 });
});

test('a connection that the account takes back goes at once; one that fades stays for the stream', async () => {
  const owl = connect('kick', 'Owl');
  await here.tick();
  live = true;
  owl.lost = true;
  await here.refresh();
  // Marked as lost, the connection still keeps its key mid-stream. It is dropped below, once the
  // service itself refuses a new one.
  expect(key()).toContain(owl.id);
  // The service refuses to lend another key.
  expect(await here.tokenFor('kick', true)).toBeNull();
  // Applied twice: once when the connection was taken up, once when it was dropped.
  expect([key(), here.applied.length]).toEqual([null, 2]);

  owl.lost = false;
  await here.refresh();
  // Taken up although the stream is still live, since nothing else was in use by then.
  expect(key()).toContain(owl.id);
  here.store.setRelayCloud({ ...sendaro.signIns.state.signIn, token: '' });
  await here.tick();
  expect(key()).toContain(owl.id);
  live = false;
  await here.tick();
  expect([key(), here.view().connections]).toEqual([null, []]);
});

// The rows are built before beforeEach has run, so they must be functions that look up `here` when
// called.
test.each([
  ['a sign-out', () => here.store.updateKickAuth({ tokens: null, user: null }), null],
  ['a new sign-in', () => ownSignIn('Elk'), 'own Elk'],
])('a key that arrives after %s changes nothing', async (_, meanwhile, left) => {
  connect('kick', 'Owl');
  await here.tick();
  sendaro.trouble('/api/connections/kick-owl/app-key', { delayMs: 50 });
  // Not awaited, so that `meanwhile` runs while the delayed answer is on its way. The late key
  // must neither overwrite what is stored by then nor be applied.
  const late = here.tokenFor('kick', true);
  meanwhile();
  await late;
  expect(key()).toBe(left);
  expect(here.applied).toEqual(['kick']);
});

test('the other channels run beside the first, with keys that are never stored', async () => {
  const [owl, elk, fox] = ['Owl', 'Elk', 'Fox'].map(name => connect('kick', name));
  fox!.enabled = false;
  await here.tick();
  // Only Elk is announced: Owl is the platform's first channel and Fox is switched off.
  expect(here.extrasChanged.mock.calls).toEqual([
    [[expect.objectContaining({ id: elk!.id, accountId: 'elk-id' })]],
  ]);
  const rows = () => here.view().connections.map(({ running, usedHere }) => [running, usedHere]);
  expect(rows()).toEqual([
    [true, true],
    [true, false],
    [false, false],
  ]);
  expect([elk, fox].map(one => here.isSwitchedOff(one!.id))).toEqual([false, true]);
  const lent = await here.extraToken(elk!.id);
  expect(lent).toContain(elk!.id);
  // Pending writes are flushed first, so the store is settled before it is searched for the lent
  // key.
  here.store.flushNow();
  expect(JSON.stringify(here.store.all) + JSON.stringify(here.view())).not.toContain(lent);

  // Another one takes the place of the first, even mid-stream.
  live = true;
  await here.setEnabled(owl!.id, false);
  expect(here.view().here.kick.connId).toBe(elk!.id);
  // Elk is now the first channel and so no longer an extra, hence no extra key.
  expect(await here.extraToken(elk!.id)).toBeNull();
  // With the platform off, even two connections that are on leave no extras to run.
  here.store.updateConnections({ kick: { enabled: false } });
  await here.setEnabled(owl!.id, true);
  expect(here.extrasChanged).toHaveBeenLastCalledWith([]);
});

test('a pass that is asked for during another one sees what changed meanwhile', async () => {
  connect('kick', 'Owl');
  const elk = connect('kick', 'Elk', { enabled: false });
  sendaro.trouble('/api/connections/kick-owl/app-key', { delayMs: 50 });
  const first = here.tick();
  // Waits until the first pass is held up at Owl's key. Elk is switched on only then, so a request
  // that was merely folded into the running pass would miss it.
  await expect.poll(() => asked('/app-key')).toBe(1);
  elk.enabled = true;
  await here.onSync({ what: 'connections' });
  await first;
  expect(await here.extraToken(elk.id)).toContain(elk.id);
});

test('the streamer picks, switches off and removes connections', async () => {
  const owl = connect('kick', 'Owl');
  const elk = connect('kick', 'Elk', { features: { app: { ok: false } } });
  await here.tick();
  await expect(here.use('gone')).rejects.toThrow('That connection is gone');
  await expect(here.use(elk.id)).rejects.toThrow('Click Allow the app first.');
  // Changed on the service alone; `use` reads the list again before it judges the connection.
  elk.features.app.ok = true;
  live = true;
  await expect(here.use(elk.id)).rejects.toThrow(/^You're live. Switch Kick accounts after/);
  live = false;
  await here.use(elk.id);
  expect(here.view().here.kick.connId).toBe(elk.id);

  // The service now has no switch of its own, so turning Owl off is remembered on this PC in
  // `offIds`.
  sendaro.account.state.switches = false;
  await here.setEnabled(owl.id, false);
  expect(here.store.kickAuth.offIds).toEqual([owl.id]);
  expect(here.view().connections[0]).toMatchObject({ on: false, running: false });
  sendaro.trouble(`/api/connections/${owl.id}`, { status: 500 });
  // Any failure but a 404 is thrown before the local list is touched, so Owl stays off until the
  // next try succeeds.
  await expect(here.setEnabled(owl.id, true)).rejects.toThrow(
    "Couldn't save that in your Sendaro account: trouble",
  );
  sendaro.trouble(`/api/connections/${owl.id}`, null);
  await here.setEnabled(owl.id, true);
  expect(here.store.kickAuth.offIds).toEqual([]);

  // Whoever disconnects is not signed in with another channel instead.
  expect(await here.disconnect('kick')).toBe(true);
  expect(here.view()).toMatchObject({
    connections: [{ id: owl.id }],
    here: { kick: { from: '', off: true } },
  });
  await here.tick();
  expect([key(), await here.disconnect('kick')]).toEqual([null, false]);
});

test('an id never leads to another address of the service', async () => {
  await here.tick();
  // Counted after the tick, so its own requests don't matter. In a URL ".." would climb to the
  // parent path, so nothing may be sent at all.
  const before = sendaro.requests.length;
  await expect(here.remove('..')).rejects.toThrow();
  await expect(here.progress('kick', '..')).rejects.toThrow();
  await here.cancel('kick', '..');
  expect(sendaro.requests.slice(before)).toEqual([]);
});

/**
 * The view's `signingIn` turns null once a sign-in has finished, failed or run out of time.
 */
const ended = () => expect.poll(() => here.view().signingIn).toBeNull();

test('a sign-in in the browser is followed to its end, and the new channel used', async () => {
  const { account } = sendaro;
  await here.tick();
  await expect(here.connect('tiktok')).rejects.toThrow("That platform can't be kept");
  const forgotten = await here.connect('kick');
  const { url, code } = await here.connect('kick');
  expect(url).toMatch(/^http/);
  // The second `connect` cancels the first sign-in on the service before it begins its own.
  expect(account.state.signIns.get(forgotten.id)?.state).toBe('cancelled');
  expect(here.view().signingIn).toEqual({ platform: 'kick', code });
  const owl = connect('kick', 'Owl');
  account.finishSignIn(owl);
  await ended();
  expect(here.view()).toMatchObject({
    lastSignIn: { platform: 'kick', state: 'done', name: 'Owl' },
    here: { kick: { connId: owl.id } },
  });

  // Another channel runs beside it.
  await here.connect('kick');
  // Elk starts switched off; signing in to it switches it on, which is why it can lend a key
  // below.
  const elk = connect('kick', 'Elk', { enabled: false });
  account.finishSignIn(elk);
  await ended();
  expect(here.view().here.kick.connId).toBe(owl.id);
  expect(await here.extraToken(elk.id)).toContain(elk.id);

  // Reconnect: the key in use may be dead although it looks well.
  const before = [key(), here.applied.length];
  await here.connect('kick');
  account.finishSignIn(owl);
  await ended();
  // Unlike a renewal, a reconnect must fetch a new key at once and apply it, even though the old
  // one has most of its hour left.
  expect(key()).not.toBe(before[0]);
  expect(here.applied).toHaveLength((before[1] as number) + 1);
});

test('a sign-in that fails, takes too long or is cancelled says so, and changes nothing', async () => {
  const { signIns } = sendaro.account.state;
  const last = () => here.view().lastSignIn;
  await here.tick();
  const refused = await here.connect('kick');
  Object.assign(signIns.get(refused.id)!, { state: 'failed', error: 'Kick said no.' });
  await ended();
  expect(last()).toMatchObject({ state: 'failed', error: 'Kick said no.' });

  const forgotten = await here.connect('kick');
  // The service now answers with a client error, which ends the wait with the service's own
  // message.
  signIns.delete(forgotten.id);
  await ended();
  expect(last()?.error).toBe('There is nothing here.');

  const slow = await here.connect('kick');
  sendaro.trouble(`/api/platforms/kick/${slow.id}`, { status: 503 });
  // A 503 says nothing about the sign-in itself, so the polling goes on and `signingIn` stays set.
  await expect.poll(() => asked(slow.id)).toBeGreaterThan(1);
  expect(here.view().signingIn).not.toBeNull();
  // The limit is 10 minutes on the test's clock, while the pauses between polls run in real time.
  now += 11 * MINUTE;
  await ended();
  expect(last()?.error).toBe('The Kick sign-in took too long. Try again.');

  const { at } = last()!;
  // Moves the clock so that a new entry would carry another time. The unchanged `at` shows that
  // cancelling leaves the last result alone.
  now += 1;
  await here.connect('kick');
  await here.cancelConnect();
  expect([here.view().signingIn, last()?.at, key()]).toEqual([null, at, null]);
});
