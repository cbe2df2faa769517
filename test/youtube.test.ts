/*
 * Runs the server against a YouTube service the test controls and walks through sign-in, failed
 * sign-ins and sign-out. Requests go over HTTP, a WebSocket gathers the frames the server pushes,
 * and a real browser opens the callback pages. All tests share one server and its stored login, so
 * their order matters: the first signs in, the second proves that login survives failures, and the
 * third ends it.
 */
import { readFileSync } from 'node:fs';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { Answer, Frame, FrameType, RouteKey } from '#shared/contract/index.ts';
import { startBrowser, type TestBrowser } from './browser.ts';
import { type RunningServer, startServer } from './server.ts';
import { CHANNEL, startYoutube } from './services/youtube.ts';

let youtube: Awaited<ReturnType<typeof startYoutube>>;
let server: RunningServer;
let browser: TestBrowser;
let page: WebSocket;
/**
 * Grows over the whole file and is never emptied, so tests look at the last frame of a type for
 * the current state.
 */
const frames: Frame[] = [];

beforeEach(() => {
  // The vitest config restores mocks between tests, so the console has to be silenced anew for
  // each.
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
beforeAll(async () => {
  // The server needs the addresses of the YouTube service, so it can only start after this.
  [youtube, browser] = await Promise.all([startYoutube(), startBrowser()]);
  server = await startServer({
    services: youtube.services,
    prepare: store => store.updateConnections({ youtube: { enabled: true } }),
  });
  page = new WebSocket(`ws://127.0.0.1:${server.port}/?client=`);
  // Listening begins before the socket opens, so the first frames aren't missed.
  page.on('message', data => frames.push(JSON.parse(String(data))));
  await new Promise(resolve => page.once('open', resolve));
});
afterAll(async () => {
  page.terminate();
  await server.end();
  await Promise.all([browser.stop(), youtube.stop()]);
});

/**
 * The cast is needed because comparing with a generic `type` doesn't narrow the union by itself.
 */
const of = <T extends FrameType>(type: T) =>
  frames.filter(frame => frame.type === type) as Extract<Frame, { type: T }>[];
const lines = () => of('chat').map(({ message }) => `${message.user}: ${message.text}`);

/**
 * A route key such as "GET /api/live-state" splits at its space into method and path. Only POST
 * carries a body, since fetch throws on a GET that has one.
 */
async function ask<K extends RouteKey>(route: K, body: object = {}) {
  const [method, path] = route.split(' ') as [string, string];
  const answer = await fetch(server.address + path, {
    method,
    ...(method === 'POST' && { body: JSON.stringify(body) }),
    headers: { 'content-type': 'application/json' },
  });
  return (await answer.json()) as Answer<K> & { error?: string };
}

/** What the streamer's browser shows after Google's page. Google sends it to the installed copy's port. */
async function consent() {
  // Takes the address the server opened last, so a sign-in must have been started just before. The
  // redirect isn't followed, because its target has to be read from the header.
  const answer = await fetch(server.opened.at(-1)!, { redirect: 'manual' });
  const { host, search, pathname } = new URL(answer.headers.get('location')!);
  expect(host).toBe('127.0.0.1:14563');
  // The redirect names a fixed port, but the test server has its own, so only path and query are
  // carried over to it.
  return follow(pathname + search);
}
async function follow(address: string) {
  const tab = await browser.open(server.address + address);
  // Either heading means the page has its result, good or bad, so a failure doesn't wait for the
  // timeout.
  await tab.waitForSelector('h1.good, h1.bad');
  const shown = await tab.innerText('main');
  await tab.context().close();
  // One entry per line of text: the heading comes first and the explanation second, which is why
  // the failure tests read index 1.
  return shown.split(/\n+/);
}

test('signs in with the streamer’s own Google project, and chat follows', async () => {
  expect((await ask('POST /api/youtube/auth/start')).error).toMatch(/^App not configured/);
  await ask('POST /api/youtube/auth/client-id', { clientId: ' mine ', clientSecret: 'own-secret' });
  const broadcast = youtube.goLive();

  expect(await ask('POST /api/youtube/auth/start')).toEqual({ ok: true });
  expect(await consent()).toEqual(['Connected', `Channel: ${CHANNEL.title}.`, 'You can close this tab.']);
  await expect.poll(() => of('status').at(-1)?.status).toMatchObject({ state: 'connected' });
  expect(await ask('GET /api/youtube/status')).toMatchObject({
    connected: true,
    clientIdOverride: true,
    user: { channelId: CHANNEL.id, subscriberCount: 1200 },
    liveChat: { liveChatId: `chat-${broadcast.id}` },
  });
  await expect
    .poll(async () => (await ask('GET /api/live-state')).platforms.youtube)
    .toMatchObject({ live: true, viewerCount: 10, startedAt: broadcast.startedAt });

  // Amounts and months are read in English, and Europe's cookie question would hide the page.
  const page = youtube.requests.find(({ path }) => path === '/live_chat');
  expect(page?.headers).toMatchObject({
    'accept-language': expect.stringMatching(/^en/),
    cookie: expect.stringContaining('SOCS='),
  });
  youtube.say('Ann', 'hi');
  await expect.poll(lines).toEqual(['Ann: hi']);
  // Forces the pending save, so that config.json on disk already holds this login when it is
  // searched.
  server.store.flushNow();
  const { tokens } = server.store.youtubeAuth;
  const seen = readFileSync(`${server.userData}/config.json`, 'utf8') + JSON.stringify(frames);
  // Neither the file on disk nor any frame sent to the page may contain the client secret or a
  // token in readable form.
  for (const secret of ['own-secret', tokens!.access_token, tokens!.refresh_token!]) {
    expect(seen).not.toContain(secret);
  }
});

test('a refusal, a stranger’s state and an unusable account change nothing', async () => {
  const before = server.store.youtubeAuth.tokens;
  // Each try starts a sign-in of its own, so that `consent` finds a new address to open.
  const tryAgain = async () => {
    await ask('POST /api/youtube/auth/start');
    return consent();
  };
  youtube.state.declines = true;
  expect((await tryAgain())[1]).toMatch(/Cancel was clicked/);
  // Every switch goes back before the next case, or the earlier refusal would hide the one being
  // tested.
  youtube.state.declines = false;
  expect(await follow('/youtube-callback?code=stolen&state=0')).toEqual([
    'Failed',
    'state mismatch or expired',
  ]);
  youtube.state.hasChannel = false;
  expect((await tryAgain())[1]).toMatch(/no YouTube channel yet/);
  youtube.state.hasChannel = true;
  youtube.state.scope = 'openid email profile';
  expect((await tryAgain())[1]).toMatch(/tick the box/);
  expect(server.store.youtubeAuth.tokens).toEqual(before);
});

test('signs out here and at Google, and a new project needs a new login', async () => {
  // Read before signing out, because the store no longer has the token afterwards and the check at
  // the service needs it.
  const { access_token } = server.store.youtubeAuth.tokens!;
  expect(await ask('POST /api/youtube/auth/disconnect')).toMatchObject({
    ok: true,
    youtubeAuth: { connected: false, user: null, liveChat: { broadcastId: null } },
  });
  expect(youtube.state.tokens.has(access_token)).toBe(false);
  expect(of('status').at(-1)?.status).toMatchObject({ platform: 'youtube', state: 'needs_auth' });

  await ask('POST /api/youtube/auth/client-id', { clientId: '' });
  // The request carried no clientSecret, and the stored one stays as it was.
  expect(server.store.youtubeAuth).toMatchObject({ clientId: '', clientSecret: 'own-secret', tokens: null });
});
