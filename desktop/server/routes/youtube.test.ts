import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../../../test/browser.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { CHANNEL, startYoutube } from '../../../test/services/youtube.ts';

let youtube: Awaited<ReturnType<typeof startYoutube>>;
let app: RunningServer;
let browser: TestBrowser;
let page: Page;
let live: Awaited<ReturnType<RunningServer['openPage']>>;

beforeAll(async () => {
  // The service and the browser don't need each other and start together; the app needs the
  // addresses of the service and so comes after.
  [youtube, browser] = await Promise.all([startYoutube(), startBrowser()]);
  app = await startServer({
    services: youtube.services,
    prepare: store => store.updateConnections({ youtube: { enabled: true } }),
  });
  live = await app.openPage();
  page = await browser.open('about:blank');
});
afterAll(async () => {
  live.socket.close();
  await browser.stop();
  await app.end();
  await youtube.stop();
});

/** What the streamer's browser shows in the end. */
async function shown(path: string) {
  // Leaves the last result first, so the heading awaited below can't be that of an earlier
  // sign-in.
  await page.goto('about:blank');
  await page.goto(app.address + path);
  // Either outcome carries one of these classes, so a failure ends the wait too and its text can
  // be checked.
  await page.waitForSelector('h1.good, h1.bad');
  // Blank lines between paragraphs are folded into single breaks, which is why the expected texts
  // use one `\n`.
  return (await page.innerText('main')).replaceAll('\n\n', '\n');
}
/** Opens Google's page, which sends the browser back to the installed copy's port. */
async function signIn() {
  expect(await app.request('POST /api/youtube/auth/start')).toEqual({ ok: true });
  // Redirects aren't followed, because the target in the `location` header is what the test is
  // after.
  const { headers } = await fetch(app.opened.at(-1)!, { redirect: 'manual' });
  const { host, pathname, search } = new URL(headers.get('location')!);
  // The redirect names the installed copy's fixed port, where this test server doesn't listen.
  // Only path and query are carried over to its own address.
  expect(host).toBe('127.0.0.1:14563');
  return shown(pathname + search);
}

test('signs in with the streamer’s own Google project, and chat follows', async () => {
  const { request, store } = app;
  // Must run before a client id is saved, as it checks the refusal without one.
  expect(await request('POST /api/youtube/auth/start')).toMatchObject({
    error: expect.stringMatching(/^App not configured/),
  });
  // The blanks around the id are there to be trimmed; the saved file is checked for "mine" further
  // down.
  await request('POST /api/youtube/auth/client-id', { clientId: ' mine ', clientSecret: 'own-secret' });
  const broadcast = youtube.goLive();
  expect(await signIn()).toBe(`Connected\nChannel: ${CHANNEL.title}.\nYou can close this tab.`);

  // The chat connects on its own after the sign-in has been answered, so the state is polled.
  await expect.poll(() => live.of('status').at(-1)?.status.state).toBe('connected');
  expect(await request('GET /api/youtube/status')).toMatchObject({
    connected: true,
    clientIdOverride: true,
    user: { channelId: CHANNEL.id, subscriberCount: 1200 },
    liveChat: { liveChatId: `chat-${broadcast.id}` },
  });
  await expect
    .poll(async () => (await request('GET /api/live-state')).platforms.youtube)
    .toMatchObject({ live: true, viewerCount: 10, startedAt: broadcast.startedAt });
  youtube.say('Ann', 'hi');
  await live.got('chat');
  expect(live.of('chat')[0]!.message).toMatchObject({
    user: 'Ann',
    text: 'hi',
    channelName: CHANNEL.title,
  });

  // The page that is read stops showing it, and tells nobody.
  const messageId = String(live.of('chat')[0]!.message.platformMessageId);
  // The id comes from the frame the page received, which shows that a page has all it needs to
  // delete a message.
  const body = { platform: 'youtube', messageId };
  expect(await request('POST /api/mod/:action', body, '/api/mod/delete')).toEqual({ ok: true });
  await live.got('chatRemove');
  expect(live.of('chatRemove')[0]).toMatchObject({ platform: 'youtube', msgId: messageId });

  // Amounts and months are read in English, and Europe's cookie question would hide the page.
  const visit = youtube.requests.find(({ path }) => path === '/live_chat');
  expect(visit?.headers).toMatchObject({
    'accept-language': expect.stringMatching(/^en/),
    cookie: expect.stringContaining('SOCS='),
  });

  // Writes the settings out at once; otherwise the file read below might not hold the sign-in yet.
  store.flushNow();
  const { tokens } = store.youtubeAuth;
  // Searches both places a secret could leak to: the config file and every frame the page was
  // sent.
  const seen = readFileSync(join(app.userData, 'config.json'), 'utf8') + JSON.stringify(live.frames);
  // Shows that the file does hold this client, so the missing secrets below mean something.
  expect(seen).toContain('"clientId": "mine"');
  for (const secret of ['own-secret', tokens!.access_token, tokens!.refresh_token!]) {
    expect(seen).not.toContain(secret);
  }
});

test('a refusal, a stranger’s state and an unusable account change nothing', async () => {
  const before = app.store.youtubeAuth.tokens;
  const { state } = youtube;
  // Each flag is set back before the next case, so that a failure has just the one cause under
  // test.
  state.declines = true;
  expect(await signIn()).toContain('Cancel was clicked');
  state.declines = false;
  // A state the app never issued must be turned down, even though a code comes with it.
  expect(await shown('/youtube-callback?code=stolen&state=0')).toMatch(
    /^Failed\nYou started another sign-in/,
  );
  state.hasChannel = false;
  expect(await signIn()).toContain('no YouTube channel yet');
  state.hasChannel = true;
  state.scope = 'openid email profile';
  expect(await signIn()).toContain('tick the box');
  expect(app.store.youtubeAuth.tokens).toEqual(before);
});

test('signs out here and at Google, and a new project needs a new login', async () => {
  const { request, store } = app;
  const { access_token } = store.youtubeAuth.tokens!;
  expect(await request('POST /api/youtube/auth/disconnect')).toMatchObject({
    ok: true,
    youtubeAuth: { connected: false, user: null, liveChat: { broadcastId: null } },
  });
  // The token must be gone from the service as well, not just from the app's own store.
  expect(youtube.state.tokens.has(access_token)).toBe(false);
  expect(live.of('status').at(-1)?.status).toMatchObject({ platform: 'youtube', state: 'needs_auth' });

  // Sends no `clientSecret`, so the saved one stays, while the changed id drops the tokens, which
  // belonged to the old project.
  await request('POST /api/youtube/auth/client-id', { clientId: '' });
  expect(store.youtubeAuth).toMatchObject({ clientId: '', clientSecret: 'own-secret', tokens: null });
});
