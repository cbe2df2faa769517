/*
 * Runs the custom scene routes on a whole server that talks to the tests' own Twitch service. Both
 * start once and serve the two tests in turn, so a sign-in or a chat viewer from one step stays
 * for the steps after it. Plays are checked as a page receives them over its socket, and pictures
 * by the address in the route's answer.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type RunningServer, startServer } from '../../test/server.ts';
import { startTwitch, type Twitch } from '../../test/services/twitch.ts';

let twitch: Twitch;
let app: RunningServer;
beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
beforeAll(async () => {
  // Twitch comes first, because the server is given its services at the start.
  twitch = await startTwitch();
  app = await startServer({ services: twitch.services });
});
afterEach(() => {
  vi.useRealTimers();
});
afterAll(async () => {
  await app.end();
  await twitch.stop();
});

const avatar = async (platform: string, username: string) => {
  const path = `/api/customscenes/avatar?${new URLSearchParams({ platform, username })}`;
  return (await app.request('GET /api/customscenes/avatar', {}, path)).url;
};

test('plays a scene on every page, with what its caller tells of the event', async () => {
  const { request } = app;
  const page = await app.openPage();
  const { playId } = await request('POST /api/customscenes/trigger', { sceneId: 'abc' });
  const eventContext = { user: 'Ann' };
  await request('POST /api/customscenes/trigger', { sceneId: 'abc', eventContext });
  // Waits for both messages, since an answered request does not prove that the page has its
  // message yet.
  await page.got('customScenePlay', 2);
  expect(page.of('customScenePlay')).toEqual([
    { type: 'customScenePlay', sceneId: 'abc', playId, eventContext: null },
    { type: 'customScenePlay', sceneId: 'abc', playId: expect.not.stringMatching(playId), eventContext },
  ]);
  expect(await request('POST /api/customscenes/trigger')).toEqual({ error: 'sceneId required' });
  // Nothing here opens windows.
  for (const step of ['open', 'size', 'close'] as const) {
    expect(await request(`POST /api/customscenes/${step}`)).toEqual({ ok: true });
  }
  page.socket.close();
});

test('finds a viewer’s picture, and asks Twitch at most once a minute', async () => {
  const asked = () => twitch.requests.filter(({ query }) => query.has('login')).length;
  twitch.state.userOf('ann');
  expect(await avatar('twitch', 'ann')).toBeNull();
  expect(asked()).toBe(0);
  const { id, login, display_name } = twitch.state.me;
  app.store.updateTwitchAuth({
    clientId: 'client',
    tokens: { access_token: 'key' },
    user: { user_id: id, login, display_name },
  });
  expect(await avatar('twitch', 'ann')).toBe('https://pictures.test/ann.png');
  expect(await avatar('twitch', 'ANN')).toBe('https://pictures.test/ann.png');
  expect([await avatar('twitch', 'nobody'), await avatar('twitch', 'nobody')]).toEqual([null, null]);
  // Four lookups since the sign-in made two requests: ann and ANN share one answer, and a name
  // that wasn't found is remembered too.
  expect(asked()).toBe(2);
  // One millisecond past the minute. Only Date is faked, so the timers that real requests need
  // keep running.
  vi.useFakeTimers({ now: Date.now() + 60_001, toFake: ['Date'] });
  await avatar('twitch', 'nobody');
  expect(asked()).toBe(3);

  const message = { platform: 'tiktok', user: 'bob', text: 'hi', avatarUrl: 'https://pictures.test/bob.png' };
  await app.request('POST /api/chat/inject', { message });
  // The chat message made bob known, and the capital letter doesn't matter.
  expect(await avatar('tiktok', 'Bob')).toBe('https://pictures.test/bob.png');
  expect([await avatar('tiktok', 'ann'), await avatar('kick', 'bob')]).toEqual([null, null]);
});
