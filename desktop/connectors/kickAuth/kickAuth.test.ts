import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Kick, startKick } from '../../../test/services/kick.ts';
import { makePkce } from '../../lib/pkce.ts';
import { createKickAuth, type KickAuth, SCOPES } from './index.ts';

let kick: Kick;
let auth: KickAuth;
let me: string;
beforeAll(async () => {
  kick = await startKick();
  // Returning the text untranslated lets the tests expect the English sentences. The port goes
  // into the redirect address alone, so nothing has to listen there.
  auth = createKickAuth({ addresses: kick.services, port: 14563, t: text => text });
  me = String(kick.state.me.id);
});
afterAll(() => kick.stop());

/**
 * Reads the newest request, so it has to be called before the next one goes out.
 */
const sent = () => kick.requests.at(-1)?.body;

test('a streamer who agrees gets a key that only who asked can redeem, and only once', async () => {
  const { verifier, challenge } = makePkce();
  const agree = async () => {
    // Left unfollowed, the redirect still shows its location header, which carries the code and
    // the state.
    const consent = await fetch(auth.buildAuthorizeUrl('app', 'state-1', challenge), { redirect: 'manual' });
    const back = new URL(consent.headers.get('location')!);
    expect(back.origin + back.pathname).toBe('http://localhost:14563/kick-callback');
    expect(back.searchParams.get('state')).toBe('state-1');
    return back.searchParams.get('code')!;
  };
  const code = await agree();
  const granted = await auth.exchangeCode('app', 'app-secret', code, verifier);
  // 7200 comes from the answer: without an expires_in, grant would fall back to 3600.
  expect(granted).toMatchObject({ expires_in: 7200, scope: SCOPES.join(' ') });
  expect(await auth.getMe(granted.access_token)).toEqual({
    userId: me,
    name: 'Streamer',
    avatarUrl: 'https://pictures.test/streamer.png',
  });
  await expect(auth.exchangeCode('app', 'app-secret', code, verifier)).rejects.toThrow('The code is invalid');
  // Takes a fresh code, so that the verifier is what gets refused: the first code is already
  // spent.
  await expect(auth.exchangeCode('app', 'app-secret', await agree(), 'other')).rejects.toThrow('invalid');

  const next = await auth.refreshAccessToken('app', 'app-secret', granted.refresh_token);
  expect(next.refresh_token).not.toBe(granted.refresh_token);
  await expect(auth.refreshAccessToken('app', 'wrong', next.refresh_token)).rejects.toThrow('invalid_client');
  await expect(auth.getMe('nobody')).rejects.toThrow('Unauthorized');

  // An ok status isn't enough, since grant also needs an access_token. This body has neither that
  // nor an error text, so the message falls back to the status.
  kick.answer('POST /oauth/token', () => ({ body: 'busy' }));
  await expect(auth.appAccessToken('app', 'app-secret')).rejects.toThrow('app token failed (200)');
});

test('what Kick would refuse is cut to what it takes', async () => {
  const ann = String(kick.state.personOf('Ann').id);
  await auth.sendChat('key', me, 'x'.repeat(600));
  expect(sent()).toEqual({ content: 'x'.repeat(500), type: 'user', broadcaster_user_id: Number(me) });
  // Without a channel id the field is left out, not sent as 0.
  await auth.sendChat('key', '', 'hi', 'bot');
  expect(sent()).toEqual({ content: 'hi', type: 'bot' });

  for (const [minutes, duration] of [
    [20_000, 10_080],
    [0.4, 1],
  ] as const) {
    await auth.banUser('key', me, ann, { durationMin: minutes, reason: 'r'.repeat(150) });
    expect(sent()).toMatchObject({ user_id: Number(ann), duration, reason: 'r'.repeat(100) });
  }
  // toEqual also fails on extra fields, so this shows that a ban without options sends no duration
  // and no reason.
  await auth.banUser('key', me, ann);
  expect(sent()).toEqual({ broadcaster_user_id: Number(me), user_id: Number(ann) });
  await auth.unbanUser('key', me, ann);
  // Lifting a ban that is already gone must not reject.
  await auth.unbanUser('key', me, ann);
  expect(kick.state.banned.size).toBe(0);

  // Trimming leaves "a" and drops the two blanks. With the eleven letters b to l that makes twelve
  // tags, of which the first ten stay, a to j.
  expect(await auth.updateChannel('key', { tags: [' a ', '', ' ', ...'bcdefghijkl'] })).toEqual({
    updated: ['custom_tags'],
  });
  expect(kick.state.tags.join('')).toBe('abcdefghij');
});

test('a failure is told in Kick’s words, else with its status', async () => {
  await expect(auth.sendChat('key', me, '')).rejects.toThrow('empty message');
  await expect(auth.banUser('key', me, '')).rejects.toThrow('missing user_id');
  await expect(auth.banUser('key', me, '9')).rejects.toThrow('User not found');
  await expect(auth.updateChannel('key', {})).rejects.toThrow('nothing to update');
  await expect(auth.getChannel('key', '9')).rejects.toThrow('Kick returned no channel for this account');

  kick.trouble('/public/v1/chat', { status: 500 });
  await expect(auth.sendChat('key', me, 'hi')).rejects.toThrow('chat send failed (500)');
  kick.trouble('/public/v1/chat', null);
  // The status is fine here, yet is_sent is false, so sendChat has to look into the body.
  kick.answer('POST /public/v1/chat', () => ({ body: { data: { is_sent: false } } }));
  await expect(auth.sendChat('key', me, 'hi')).rejects.toThrow('kick reported message not sent');

  kick.state.keys.set('old', { user: kick.state.me, scopes: 'user:read' });
  await expect(auth.updateChannel('old', { title: 'New' })).rejects.toThrow(/^Kick refused the edit/);
  kick.state.streamKey = '';
  await expect(auth.getStreamKey('old', me)).rejects.toThrow("Kick didn't send the stream key");
});

test('categories are found by other spellings too, the closest first', async () => {
  const names = async (query: string) => (await auth.searchCategories('key', query)).map(({ name }) => name);
  kick.state.categories.push({ id: 30, name: 'Pac-Man World' }, { id: 31, name: 'Alpaca Manor' });
  expect(await names('pacman')).toEqual([]);
  // The query has an en dash where the name has a hyphen. Alpaca Manor holds "pac" and "man"
  // inside its words, so it matches too, but comes last.
  expect(await names('Pac–Man')).toEqual(['Pac-Man', 'Pac-Man World', 'Alpaca Manor']);
  expect(await names('p')).toEqual([]);
  // A refused token gives an empty list here, where getMe rejects for the same one.
  expect(await auth.searchCategories('nobody', 'Fortnite')).toEqual([]);

  // Counting from here leaves out the earlier searches: this one must cost a single request.
  const before = kick.requests.length;
  expect(await names('ma')).toHaveLength(3);
  expect(kick.requests.slice(before).map(({ path }) => path)).toEqual(['/public/v1/categories']);
});

test('a follow subscription names the channel only for an app', async () => {
  await auth.subscribeFollows('key', me);
  kick.state.keys.set('app-key', { user: null, scopes: '' });
  await auth.subscribeFollows('app-key', me, { app: true });
  expect(await auth.listSubscriptions('key')).toHaveLength(2);
  await expect(auth.subscribeFollows('key', me, { app: true })).rejects.toMatchObject({
    message: 'subscribe failed (400): Invalid request',
    status: 400,
    payload: { method: 'webhook' },
  });
  const { id } = kick.state.subscriptions[0]!;
  await auth.deleteSubscription('key', id);
  // The second call finds nothing to delete, and isDone lets a 404 pass as success.
  await auth.deleteSubscription('key', id);
  expect(kick.state.subscriptions).toHaveLength(1);

  kick.follow('Ann');
  expect(await auth.pollEvents(kick.address, 'key', me)).toMatchObject([{ username: 'Ann' }]);
  await expect(auth.pollEvents(kick.address, 'nobody', me)).rejects.toThrow('bad user token');
});
