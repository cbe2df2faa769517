/*
 * Starts the whole server against a fake Twitch and checks that scenes reach the pages, that
 * opening the window waits for its page, and where viewers' pictures come from. The windows object
 * opens a page that introduces itself as Electron, which makes it count as the app's own window.
 * Server and Twitch are shared by the tests, and each test closes the pages that it opened.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { TestPage } from '../../../test/livePage.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';

let twitch: Twitch;
let app: RunningServer;
let overlay: Promise<TestPage>;
const windows = {
  openCustomScenesWindow() {
    // Kept as a promise and not awaited: waiting for the page is the route's task.
    overlay = app.openPage('view=customscenes&desktop=1', { 'user-agent': 'Electron/1.2.3' });
  },
};
beforeAll(async () => {
  twitch = await startTwitch();
  app = await startServer({ services: twitch.services, windows });
});
afterEach(() => {
  // Runs even if a test fails while the clock is faked.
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
  await page.got('customScenePlay', 2);
  // A trigger without context tells null, and the second play of the same scene has an id of its
  // own.
  expect(page.of('customScenePlay')).toEqual([
    { type: 'customScenePlay', sceneId: 'abc', playId, eventContext: null },
    { type: 'customScenePlay', sceneId: 'abc', playId: expect.not.stringMatching(playId), eventContext },
  ]);
  expect(await request('POST /api/customscenes/trigger')).toEqual({ error: 'sceneId required' });
  for (const step of ['size', 'close'] as const) {
    // The windows object above has neither function, and the routes must answer all the same.
    expect(await request(`POST /api/customscenes/${step}`)).toEqual({ ok: true });
  }
  page.socket.close();
});

test('has the overlay window open once it would show a scene', async () => {
  // Pages elsewhere are no window.
  const source = await app.openPage('obs=customscenes', { 'user-agent': 'OBS/31.0.0' });
  await app.request('POST /api/customscenes/open');
  // Sent right after the open call answered. If that answered too early, the new page would miss
  // this play.
  await app.request('POST /api/customscenes/trigger', { sceneId: 'abc' });
  const page = await overlay;
  await page.got('customScenePlay');
  for (const { socket } of [source, page]) socket.close();
});

test('finds a viewer’s picture, and asks Twitch at most once a minute', async () => {
  // Counts only lookups by login, so other calls to Twitch don't disturb the numbers.
  const asked = () => twitch.requests.filter(({ query }) => query.has('login')).length;
  twitch.state.userOf('ann');
  expect(await avatar('twitch', 'ann')).toBeNull();
  // While nobody is signed in, the answer is null without a request.
  expect(asked()).toBe(0);
  const { id, login, display_name } = twitch.state.me;
  app.store.updateTwitchAuth({
    clientId: 'client',
    tokens: { access_token: 'key' },
    user: { user_id: id, login, display_name },
  });
  // The null from before the sign-in was not remembered, or it would still be the answer here.
  expect(await avatar('twitch', 'Ann')).toBe('https://pictures.test/ann.png');
  expect(await avatar('twitch', 'ANN')).toBe('https://pictures.test/ann.png');
  expect([await avatar('twitch', 'nobody'), await avatar('twitch', 'nobody')]).toEqual([null, null]);
  // One request for 'Ann', which also answers 'ANN', and one for 'nobody', whose missing picture
  // is remembered too.
  expect(asked()).toBe(2);
  // One millisecond past the minute. Only Date is faked, so requests and timers run as usual.
  vi.useFakeTimers({ now: Date.now() + 60_001, toFake: ['Date'] });
  await avatar('twitch', 'nobody');
  expect(asked()).toBe(3);

  // No lookup here: TikTok pictures are known from viewers who were seen in chat.
  const message = { platform: 'tiktok', user: 'bob', text: 'hi', avatarUrl: 'https://pictures.test/bob.png' };
  await app.request('POST /api/chat/inject', { message });
  expect(await avatar('tiktok', 'Bob')).toBe('https://pictures.test/bob.png');
  // 'ann' is known on Twitch only, and for Kick no picture is looked for.
  expect([await avatar('tiktok', 'ann'), await avatar('kick', 'bob')]).toEqual([null, null]);
});
