import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type SpotifyStandIn, startSpotify } from '../../../test/services/spotify.ts';

let spotify: SpotifyStandIn;
let app: RunningServer;
let page: Awaited<ReturnType<RunningServer['openPage']>>;

beforeAll(async () => {
  spotify = await startSpotify();
  app = await startServer({
    services: spotify.services,
    // Music is switched on in the store before the server runs, so no test has to do it.
    prepare: store => store.updateSettings({ music: { enabled: true } }),
  });
  page = await app.openPage();
});
afterAll(async () => {
  page.socket.close();
  await app.end();
  await spotify.stop();
});
beforeEach(() => {
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});

/** The streamer agrees on Spotify's page, which sends the browser back to the installed copy's port. */
async function agree() {
  // The redirect is read and not followed, as the test itself plays the browser that is sent back.
  const { headers } = await fetch(app.opened.at(-1)!, { redirect: 'manual' });
  const { href, searchParams } = new URL(headers.get('location')!);
  expect(href).toMatch(/^http:\/\/127\.0\.0\.1:14563\/spotify-callback\?/);
  // Everything in the returned query is handed on, as the callback page would get it.
  return app.request('POST /api/spotify/auth/complete', Object.fromEntries(searchParams));
}
const status = () => app.request('GET /api/spotify/status');
/**
 * Undefined until a frame with a song has come, which is why it is polled.
 */
const song = () => page.of('nowplaying').at(-1)?.nowplaying?.current?.name;

test('signs in with the streamer’s own app, and the song that plays is on stream', async () => {
  const { request } = app;
  expect(await request('POST /api/spotify/auth/start')).toMatchObject({
    error: expect.stringContaining("Spotify sign-in isn't"),
  });
  await request('POST /api/spotify/auth/client-id', { clientId: 'unknown' });
  expect(await request('POST /api/spotify/auth/start')).toMatchObject({
    error: expect.stringContaining("Spotify doesn't recognise the app"),
    spotifyAuth: { problem: expect.stringContaining("doesn't recognise"), clientIdOverride: true },
  });
  // Neither attempt, without an id or with an unknown one, may have opened a page in the browser.
  expect(app.opened).toEqual([]);

  // The blanks around the id must be gone by the time the status shows it as 'client'.
  await request('POST /api/spotify/auth/client-id', { clientId: ' client ' });
  spotify.player.play('shore');
  expect(await request('POST /api/spotify/auth/start')).toEqual({ ok: true });
  // Set after the start has succeeded, so it is the completion that fails. The reason has to stay
  // readable in the status afterwards.
  spotify.state.refusal = 'Check settings on the dashboard, the user may not be registered.';
  expect(await agree()).toMatchObject({ error: spotify.state.refusal });
  expect(await status()).toMatchObject({ connected: false, problem: spotify.state.refusal });
  spotify.state.refusal = '';
  await request('POST /api/spotify/auth/start');
  expect(await agree()).toEqual({ ok: true, user: { ...spotify.state.me, product: '' } });
  expect(await status()).toMatchObject({ connected: true, clientId: 'client', problem: '' });
  await expect.poll(song).toBe('Northern Shore');
  // A page that opens later missed the frame, so it must find the song in its config.
  expect((await app.openPage()).config.nowplaying?.current?.name).toBe('Northern Shore');
});

test('a key is renewed for all at once; a login that Spotify ended takes the song off the stream', async () => {
  const { store, request } = app;
  // Obtained 1 ms into 1970 and good for an hour, this key has long run out, so the next request
  // must renew it.
  const runOut = (refresh_token: string) =>
    store.updateSpotifyAuth({
      tokens: { access_token: 'old', refresh_token, expires_in: 3600, obtained_at: 1 },
    });
  runOut('refresh');
  // Emptied so that the count below covers only the renewals of the two requests that follow.
  spotify.requests.length = 0;
  await Promise.all([request('GET /api/spotify/nowplaying'), request('GET /api/spotify/nowplaying')]);
  expect(spotify.requests.filter(({ path }) => path === '/api/token')).toHaveLength(1);
  expect(store.spotifyAuth.tokens).toMatchObject({
    refresh_token: 'refresh',
    access_token: expect.not.stringMatching('old'),
  });

  runOut('revoked');
  expect(await request('GET /api/spotify/nowplaying')).toMatchObject({ error: expect.any(String) });
  expect(await status()).toMatchObject({
    connected: false,
    problem: expect.stringContaining('Connect Spotify again'),
  });
  // Null and not a missing frame: the pages have to be told to take the song down.
  expect(page.of('nowplaying').at(-1)?.nowplaying).toBeNull();
  const notice = page.of('notification').at(-1);
  expect(JSON.stringify(notice)).toContain('Open Music → Setup.');

  // Some router answers in Spotify's place.
  runOut('refresh');
  // The status is 200 but the answer brings no usable key. Unlike a revoked login, this must not
  // cost the streamer the sign-in, so the old tokens have to stay.
  spotify.trouble('/api/token', { status: 200 });
  expect(await request('GET /api/spotify/nowplaying')).toMatchObject({ error: expect.any(String) });
  expect(store.spotifyAuth.tokens).toMatchObject({ refresh_token: 'refresh', access_token: 'old' });
  spotify.trouble('/api/token', null);
});

test('an app that may no longer serve the streamer is told, also long after the sign-in', async () => {
  const { store, request } = app;
  const tokens = { access_token: 'old', refresh_token: 'refresh', obtained_at: 1 };
  store.updateSpotifyAuth({ clientId: 'client', tokens });
  spotify.state.refusal = 'Active premium subscription required for the owner of the app.';
  await request('GET /api/spotify/nowplaying');
  // Polled, since the reason may reach the status after the request has been answered.
  await expect.poll(async () => (await status()).problem).toBe(spotify.state.refusal);
  spotify.state.refusal = '';
});

test('who signed in almost six months ago is asked to do so again', async () => {
  const { store, request } = app;
  const told = async () => (await request('GET /api/notifications')).notifications.map(({ title }) => title);
  const daysAgo = (days: number) => Date.now() - days * 24 * 3_600_000;
  // The notice is due somewhere between 150 and 175 days. The younger sign-in goes first, because
  // a notice once given would still be in the list for the other.
  for (const [signedInAt, isTold] of [
    [daysAgo(150), false],
    [daysAgo(175), true],
  ] as const) {
    const tokens = { access_token: 'old', refresh_token: 'refresh', obtained_at: 1 };
    store.updateSpotifyAuth({ clientId: 'client', tokens, signedInAt });
    await request('GET /api/spotify/nowplaying');
    expect((await told()).includes('Connect Spotify again soon')).toBe(isTold);
  }
  const group = (await request('POST /api/preflight/run')).groups.flatMap(({ checks }) => checks);
  // Relies on the sign-in of 175 days ago, which the last round left in the store.
  expect(group.map(({ label }) => label).join()).toMatch(/sign-in ends in \d+ days/);
});

test('a late renewal neither revives a sign-in that was ended nor takes away a new one', async () => {
  const { store, request } = app;
  // In the first round the renewal succeeds after the streamer has signed out; in the second it is
  // refused after a new sign-in. Either way the later state must win.
  for (const [refresh_token, next] of [
    ['refresh', null],
    ['revoked', { access_token: 'key' }],
  ] as const) {
    store.updateSpotifyAuth({
      clientId: 'client',
      tokens: { access_token: 'old', refresh_token, obtained_at: 1 },
    });
    spotify.trouble('/api/token', { delayMs: 50 });
    const late = request('GET /api/spotify/nowplaying');
    // The renewal must be under way before the tokens change. Changed earlier, they would be what
    // the request starts from, and nothing would be late.
    await expect.poll(() => spotify.requests.at(-1)?.path).toBe('/api/token');
    store.updateSpotifyAuth({ tokens: next });
    await late;
    expect(store.spotifyAuth.tokens).toEqual(next);
    // Otherwise the poll of the next round would find this round's token request and go on too
    // soon.
    spotify.requests.length = 0;
  }
  spotify.trouble('/api/token', null);
});

test('finds artists while the streamer types, and says why a search finds what it finds', async () => {
  const { request, store } = app;
  // Obtained just now, so the searches run without a renewal.
  store.updateSpotifyAuth({ tokens: { access_token: 'key', obtained_at: Date.now() } });
  const artists = (query: string) =>
    request('GET /api/spotify/search-artist', {}, `/api/spotify/search-artist?${query}`);
  // A query of blanks gives an empty list and no error, and a limit of -3 below still finds the
  // artist.
  expect(await artists('q=%20')).toEqual({ artists: [] });
  expect(await artists('q=lanterns&limit=-3')).toEqual({
    artists: [expect.objectContaining({ name: 'The Lanterns', avatar: expect.stringContaining('-160') })],
  });
  const check = await request(
    'GET /api/spotify/debug-search',
    {},
    '/api/spotify/debug-search?q=!play%20paper%20heron',
  );
  // The search splits into three words, and two of them, "paper" and "heron", occur in the name
  // found; "play" does not.
  expect(check).toMatchObject({
    picked: { name: 'Paper Heron' },
    confidence: { qTokens: ['play', 'paper', 'heron'], hits: 2 },
  });
  spotify.state.limit = 90;
  expect(await artists('q=lanterns')).toMatchObject({ error: expect.stringContaining('asked to wait') });
  // The end of the wait has to show in the status and, without being asked for, on the open page.
  expect((await status()).waitsUntil).toBeGreaterThan(Date.now());
  expect(page.of('spotifyAuth').at(-1)?.spotifyAuth.waitsUntil).toBeGreaterThan(Date.now());
  await request('POST /api/spotify/auth/disconnect');
  expect(await artists('q=lanterns')).toMatchObject({ error: expect.any(String) });
});
