import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTwitch, type Twitch } from '../../test/services/twitch.ts';
import { createTwitchAuth, OPTIONAL_SCOPES, REDIRECT_URI, SCOPES } from './twitchAuth.ts';

let twitch: Twitch;
let auth: ReturnType<typeof createTwitchAuth>;
beforeAll(async () => {
  twitch = await startTwitch();
  auth = createTwitchAuth({ addresses: twitch.services });
});
afterAll(() => twitch.stop());

test('a streamer who agrees comes back with a key for everything that was asked', async () => {
  const address = auth.buildAuthorizeUrl('client', 'state-1');
  expect(address).toMatch(/&state=state-1$/);
  expect(auth.buildAuthorizeUrl('client')).not.toContain('state');

  // Not followed, because the token is in the fragment of the redirect's own address and nothing
  // here serves that page.
  const consent = await fetch(address, { redirect: 'manual' });
  const [page, answer] = consent.headers.get('location')!.split('#');
  expect(page).toBe(REDIRECT_URI);
  const token = new URLSearchParams(answer).get('access_token')!;
  expect(await auth.validate(token)).toMatchObject({
    client_id: 'client',
    login: 'streamer',
    scopes: [...SCOPES, ...OPTIONAL_SCOPES],
  });

  await auth.revoke('client', token);
  expect(await auth.validate(token)).toBeNull();
  // `validate` makes null of the same 401 that `validateStatus` passes on.
  expect(await auth.validateStatus(token)).toEqual({ status: 401, body: null });
});

test('every status of Helix is an answer', async () => {
  expect(await auth.helix('other', 'key', '/users')).toMatchObject({ status: 401 });
  expect(await auth.helix('client', 'key', '/moderation/chat', { method: 'DELETE' })).toMatchObject({
    status: 204,
    body: null,
    left: twitch.state.requestsLeft,
  });
});

test('a chat line counts as sent only when it is in the chat', async () => {
  const send = (text: string) => auth.sendChatMessage('client', 'key', '100', '100', text);
  await send('x'.repeat(600));
  // 600 characters go in and the 500 that a line may have are sent.
  expect(twitch.requests.at(-1)?.body).toMatchObject({ message: 'x'.repeat(500) });

  twitch.trouble('/helix/chat/messages', { status: 429 });
  await expect(send('hi')).rejects.toThrow('send chat failed: 429 {"error":"trouble"}');
  // Lifted first, or the next line would fail with 429 and never get as far as being dropped.
  twitch.trouble('/helix/chat/messages', null);

  twitch.state.drops = 'It was held for review.';
  // Anchored at both ends, since a plain string would also match with `send chat failed` before
  // it.
  await expect(send('hi')).rejects.toThrow(/^It was held for review\.$/);

  const message = 'The sender is banned from the channel.';
  twitch.answer('POST /helix/chat/messages', () => ({ status: 403, body: { error: 'Forbidden', message } }));
  await expect(send('hi')).rejects.toThrow(new Error(message));
});

test('only an unreachable Twitch fails a check, and never a sign-out', async () => {
  const nowhere = createTwitchAuth({
    addresses: { twitchSignIn: 'http://127.0.0.1:9', twitchHelix: 'http://127.0.0.1:9' },
  });
  await expect(nowhere.validateStatus('key')).rejects.toThrow();
  // Passes by not throwing.
  await nowhere.revoke('client', 'key');
});
