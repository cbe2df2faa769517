/*
 * Checks when a YouTube key is renewed, what a rejected login leads to, and which Google client is
 * used. The token tests run the real token and client code on a store in memory, with a mocked
 * Google answer and a clock that the tests move by hand. The last test needs no tokens code: it
 * goes through the saved and built-in clients as a table.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SettingsTree } from '#shared/settings/index.ts';
import { GoogleRefusal } from '../../connectors/youtubeAuth/index.ts';
import { createYoutubeClients } from './clients.ts';
import { createYoutubeTokens, REFRESH_RETRY_MS } from './tokens.ts';

/**
 * Hides TypeScript's own Record type in this file.
 */
type Record = SettingsTree['youtubeAuth'];
const config = {
  YOUTUBE_CLIENT_ID: 'built-in',
  YOUTUBE_CLIENT_SECRET: 'built-in-secret',
  YOUTUBE_SHARED_SIGN_IN: true,
  RETIRED_YOUTUBE_CLIENT_IDS: ['old'],
};

beforeEach(() => {
  // Date.now() now stands still until a test moves it, so ages of keys come out exact to the
  // millisecond.
  vi.useFakeTimers();
});

/**
 * Puts the token code together around one login, r1, whose key was obtained just now. `answer`
 * runs anew for each renewal, so a test can change what Google says between calls.
 */
function sharing(answer: () => Promise<object>, tokens: Partial<Record['tokens']> = {}) {
  const youtubeAuth = {
    clientId: '',
    clientSecret: '',
    tokens: {
      access_token: 'old key',
      refresh_token: 'r1',
      expires_in: 3600,
      obtained_at: Date.now(),
      ...tokens,
    },
  } as Record;
  // The patch goes into the same object that the token code reads, so a test can sign in or out in
  // the middle of a renewal.
  const store = { youtubeAuth, updateYoutubeAuth: (patch: object) => Object.assign(youtubeAuth, patch) };
  const refreshAccessToken = vi.fn(answer as (...sent: string[]) => Promise<never>);
  const notices = { add: vi.fn(), resolveByKey: vi.fn() };
  const keys = createYoutubeTokens({
    store,
    auth: { refreshAccessToken },
    clients: createYoutubeClients({ store, config }),
    notifications: notices,
    account: () => null,
    t: text => text,
  });
  return { ...keys, store, refreshAccessToken, notices };
}

test('a key is renewed a minute before it runs out, once for all who ask', async () => {
  const { getAccessToken, store, refreshAccessToken } = sharing(async () => ({
    access_token: 'new key',
    expires_in: 3600,
  }));
  // 61 seconds are left here, one more than the margin of a minute. Two seconds later it is 59,
  // and the key has to be renewed.
  vi.setSystemTime(Date.now() + 3_539_000);
  expect(await getAccessToken()).toBe('old key');
  vi.setSystemTime(Date.now() + 2000);
  // The first call has registered its renewal before the second one starts, so even the forced one
  // waits for the same answer.
  expect(await Promise.all([getAccessToken(), getAccessToken({ forceRefresh: true })])).toEqual([
    'new key',
    'new key',
  ]);
  expect(refreshAccessToken.mock.calls).toEqual([['built-in', 'built-in-secret', 'r1']]);
  // The answer above brought neither of these: the refresh token is the one that was sent, the
  // type is the default.
  expect(store.youtubeAuth.tokens).toMatchObject({ refresh_token: 'r1', token_type: 'Bearer' });
  // The finished renewal is no longer shared, so forcing sends a second request although the key
  // is new.
  expect(await getAccessToken({ forceRefresh: true })).toBe('new key');
  expect(refreshAccessToken).toHaveBeenCalledTimes(2);

  // Nobody knows any more how old it is.
  vi.setSystemTime(Date.now() - 7_200_000);
  // The clock went back two hours, so the key seems to come from the future. It is renewed rather
  // than taken for fresh.
  await getAccessToken();
  expect(refreshAccessToken).toHaveBeenCalledTimes(3);
});

test('a dead login is told once and left alone for a while; a dead network marks nothing', async () => {
  // Read at each request: changing it later turns the dead network into a dead login.
  let error: Error = new Error('CERT_HAS_EXPIRED');
  const { getAccessToken, authExpired, store, refreshAccessToken, notices } = sharing(() =>
    Promise.reject(error),
  );
  expect(await getAccessToken({ forceRefresh: true })).toBeNull();
  expect([authExpired(), notices.add.mock.calls.length]).toEqual([false, 0]);

  error = new GoogleRefusal('Bad Request', { status: 400, reason: 'invalid_grant' });
  // Only the first of the three reaches Google, which makes two requests with the failed one
  // before. The other two get null from the pause.
  for (let time = 0; time < 3; time++) expect(await getAccessToken({ forceRefresh: true })).toBeNull();
  expect(authExpired()).toBe(true);
  expect(refreshAccessToken).toHaveBeenCalledTimes(2);
  expect(notices.add).toHaveBeenCalledTimes(1);
  // Exactly the length of the pause, which is already enough for another request.
  vi.setSystemTime(Date.now() + REFRESH_RETRY_MS);
  await getAccessToken({ forceRefresh: true });
  expect(refreshAccessToken).toHaveBeenCalledTimes(3);

  store.updateYoutubeAuth({ tokens: { access_token: 'a', refresh_token: 'r2', obtained_at: Date.now() } });
  // The new refresh token ends the expired state at once, while the notice waits for the next call
  // that asks for a key.
  expect(authExpired()).toBe(false);
  expect(notices.resolveByKey).not.toHaveBeenCalled();
  expect(await getAccessToken()).toBe('a');
  expect(notices.resolveByKey.mock.calls).toEqual([['auth_fail:youtube']]);
});

test.each([
  ['success', () => ({ access_token: 'late' })],
  [
    'failure',
    () => {
      throw new GoogleRefusal('revoked', { status: 400 });
    },
  ],
])('a late %s changes nothing once the streamer signed out', async (_, result) => {
  // Replaced as soon as the request is made, which happens before getAccessToken first hands back
  // control. It can therefore be called right after the sign-out below.
  let finish = () => {};
  const { getAccessToken, store, notices } = sharing(() =>
    new Promise<void>(resolve => {
      finish = resolve;
    }).then(result),
  );
  const late = getAccessToken({ forceRefresh: true });
  store.updateYoutubeAuth({ tokens: null });
  finish();
  expect(await late).toBeNull();
  // A late success must not bring back the login that was removed.
  expect(store.youtubeAuth.tokens).toBeNull();
  expect(notices.add).not.toHaveBeenCalled();
});

// The three texts are the client for the stored login, the one for the next connect, and the
// secret. They can differ: a refresh token works only with the client it was issued to, so a login
// of the retired client keeps `old` while a new connect gets the built-in one.
test.each<[string, Partial<Record>, boolean, [string, string, string], { own: boolean; shared: boolean }]>([
  ['nothing saved', {}, true, ['built-in', 'built-in', 'built-in-secret'], { own: false, shared: false }],
  [
    'an own project',
    { clientId: 'mine', clientSecret: 's' },
    true,
    ['mine', 'mine', 's'],
    { own: true, shared: false },
  ],
  [
    'a retired client',
    { clientId: 'old', clientSecret: 's' },
    true,
    ['old', 'built-in', 's'],
    { own: false, shared: false },
  ],
  ['built-in ones off', { clientId: 'old' }, false, ['', '', ''], { own: false, shared: true }],
  ['off, an own project', { clientId: 'mine' }, false, ['mine', 'mine', ''], { own: true, shared: false }],
])('%s: which Google client', (_, saved, sharedOn, [client, next, secret], { own, shared }) => {
  // There is a login in each row, and the saved fields come last so that they replace the empty
  // ones.
  const youtubeAuth = { clientId: '', clientSecret: '', tokens: { access_token: 'a' }, ...saved } as Record;
  const clients = createYoutubeClients({
    store: { youtubeAuth },
    config: { ...config, YOUTUBE_SHARED_SIGN_IN: sharedOn },
  });
  expect([clients.clientId(), clients.connectClientId(), clients.clientSecret()]).toEqual([
    client,
    next,
    secret,
  ]);
  expect([clients.own(), clients.isSharedLogin()]).toEqual([own, shared]);
});
