/*
 * Tests the Spotify matching rules on their own, then the connector and its poller together
 * against a simulated Spotify on a fake clock. The matching tests call pure functions with tables
 * of queries and songs. The rest go through `listen()`, which wires a fresh world, a connector and
 * a started poller, and logs each request with the second it was sent. Reading that log empties
 * it, so an expectation covers only what was asked since the last read. The clock must be faked
 * before `listen()` runs, because both the log and the expected deadlines count from its start.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { NowPlayingState, Track } from '#shared/contract/music.ts';
import { createSpotifyWorld } from '../../../test/services/spotify.ts';
import { createSpotify } from './index.ts';
import { closeness, findShorterVersion, isCloseEnough, normalizeQuery } from './matching.ts';
import { createSpotifyPoller, type SpotifyPoller } from './poller.ts';

// A command word goes only when it stands whole and something follows it, so "!playlist" and a
// lone "!play" stay as typed. Runs of blanks shrink to one and the long dash becomes "-".
test.each([
  ['!play  Northern   Shore', 'Northern Shore'],
  ['sr  northern — shore', 'northern - shore'],
  ['song request X', 'X'],
  ['!playlist', '!playlist'],
  ['!play', '!play'],
])('"%s" is searched as "%s"', (typed, query) => expect(normalizeQuery(typed)).toBe(query));

/**
 * Holds just four fields and hides the rest behind the cast; a test that needs `id` or `uri` has
 * to add them itself.
 */
const song = (name: string, artists: string, seconds = 200, explicit = false) =>
  ({ name, artists: artists.split(', '), durationMs: seconds * 1000, explicit }) as Track;

// The rows fix where the line runs: one known word of five is refused, two of five pass. "there is
// more" must not pass for "Almost Here" just because "here" sits inside "there". An empty query
// fits any song.
test.each([
  ['', 'Anything', 'Anybody', true],
  ['shore by lanterns', 'Northern Shore', 'The Lanterns', true],
  ['one two three four shore', 'Northern Shore', 'The Lanterns', false],
  ['one two three lanterns shore', 'Northern Shore', 'The Lanterns', true],
  ['cancion de la noche', 'Canción de la Noche', 'Río Claro', true],
  ['夜に駆ける', '夜に駆ける', 'YO', true],
  ['残酷な天使', '残酷な天使のテーゼ', '高橋洋子', true],
  ['YOASOBIのアイドル', 'アイドル', 'YOASOBI', true],
  ['米津玄師のＬＥＭＯＮ', 'Lemon', '米津玄師', true],
  ['ｱｲﾄﾞﾙ', 'アイドル', 'YOASOBI', true],
  ['周杰倫的晴天', '晴天', '周杰倫', true],
  ['猫がここで寝ている', '夜に駆ける', 'YOASOBI', false],
  ['夜にかける', '夜に駆ける', 'YOASOBI', true],
  ['ミセス 青と夏', '青と夏', 'Mrs. GREEN APPLE', true],
  ['青と夏', '夜に駆ける', 'YOASOBI', false],
  ['freebird', 'Free Bird', 'Lynyrd Skynyrd', true],
  ['wonder wall', 'Wonderwall', 'Oasis', true],
  ['tnt', 'T.N.T.', 'AC/DC', true],
  ['halleluja', 'Hallelujah', 'Leonard Cohen', true],
  ['dispacito', 'Despacito', 'Luis Fonsi', true],
  ['there is more', 'Almost Here', 'Brian', false],
  ['can you play vampire please', 'vampire', 'Olivia Rodrigo', true],
  ['can i get E.T. please', 'E.T.', 'Katy Perry', true],
  ['aloe', 'Alone', 'Marshmello', true],
  ['please please please', 'Please Please Please', 'Sabrina Carpenter', true],
  ['gruppa krovi', 'Группа крови', 'Кино', true],
  ['группа крови', 'Gruppa Krovi', 'Kino', true],
  ['группа крови', 'Северный берег', 'Фонари', false],
])('"%s" may mean "%s" by %s: %s', (query, name, artists, may) =>
  expect(isCloseEnough(query, song(name, artists))).toBe(may),
);
test('repeated words count once', () => {
  // The second "shore" and the lone "x" both drop out, which leaves one hit of one word. Counted
  // naively it would be two of three.
  expect(closeness('shore shore x', song('Shore', 'A'))).toMatchObject({
    qTokens: ['shore'],
    hits: 1,
    ratio: 1,
  });
});

test('only the same recording by the same artist stands in for a song that is too long', () => {
  // At 250 seconds this is over the limit, and its first artist is the one a replacement must
  // share.
  const pick = song('Shore - 2011 Remaster', 'Lanterns, Ito', 250);
  const live = song('Shore (Live)', 'Lanterns', 230);
  // Each of these fails for one reason of its own: a live recording, only the second artist, no
  // length, explicit words.
  const others = [
    live,
    song('Shore', 'Ito', 235),
    song('Shore', 'Lanterns', 0),
    song('Shore', 'Lanterns', 239, true),
  ];
  const edit = song('Shore [Single Edit]', 'lanterns', 235);
  // Just under 241 seconds, so 239 and 235 fit and 250 doesn't.
  const limits = { maxMs: 240_999 };
  expect(findShorterVersion([pick, ...others, edit], { ...limits, allowExplicit: false })).toBe(edit);
  // Without `allowExplicit` the explicit one may be taken, and at 239 seconds it is chosen before
  // the edit of 235.
  expect(findShorterVersion([pick, ...others, edit], limits)).toBe(others[3]);
  // A live recording does stand in when the song asked for is live too.
  expect(findShorterVersion([song('Shore - Live', 'Lanterns', 250), live], limits)).toBe(live);
  expect(findShorterVersion([pick], limits)).toBeNull();
});

test('Spotify itself finds a song behind typos, blanks and foreign letters', async () => {
  const { spotify } = listen();
  // The last query resembles no song, and the search must then answer with nothing instead of its
  // nearest guess.
  const found = ['northenshore', 'severny bereg', 'my cat says hi'].map(typed => spotify.search(typed));
  expect((await Promise.all(found)).map(track => track?.name)).toEqual([
    'Northern Shore',
    'Северный берег',
    undefined,
  ]);
});

/**
 * Filled by `listen()`, so that a poller is stopped even when its test fails halfway.
 */
const pollers: SpotifyPoller[] = [];
beforeEach(() => {
  // The fixed start makes deadlines exact: the rate limit test expects 1_000_000 plus 91 seconds.
  vi.useFakeTimers({ now: 1_000_000 });
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  // `splice(0)` empties the list as well, so no poller is carried over into the next test.
  for (const poller of pollers.splice(0)) poller.stop();
});

function listen() {
  const world = createSpotifyWorld();
  const asked: string[] = [];
  const begun = Date.now();
  const spotify = createSpotify({
    addresses: { spotifyApi: 'https://spotify.test/v1' },
    getToken: async () => 'key',
    tp: (count, one, other) => (count === 1 ? one : other).replace('{count}', String(count)),
    askOutside(address, question) {
      // Keeps the seconds since the start and the last part of the path, as "5 currently-playing".
      asked.push(`${(Date.now() - begun) / 1000} ${address.replace(/.*\//, '')}`);
      return world.askOutside(address, question);
    },
  });
  // One object, handed to the poller through a function and also returned: a test changes its
  // fields and the poller sees it the next time it asks.
  const demand = { fast: true, queue: false };
  const looks: (string | null)[] = [];
  const poller = createSpotifyPoller({
    player: spotify,
    rateLimit: spotify.playerLimit,
    demand: () => demand,
    onMissed: () => {},
    onQueue: () => {},
    // A look becomes the current song and its queue as one line, with "-" where no song plays.
    // Null stays null, so a cleared state differs from an idle player.
    onLook: (state: NowPlayingState | null) =>
      void looks.push(state && [state.current, ...state.queue].map(track => track?.name ?? '-').join(', ')),
  });
  pollers.push(poller);
  poller.start();
  const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
  return { ...world, spotify, poller, demand, looks, pass, asked: () => asked.splice(0) };
}

test('Spotify is asked often only while a song plays and somebody wants to know', async () => {
  const { player, poller, demand, looks, pass, asked } = listen();
  await pass(31);
  // With nothing playing the gaps grow from 5 seconds to 20.
  expect(asked()).toEqual([
    '0 currently-playing',
    '5 currently-playing',
    '10 currently-playing',
    '30 currently-playing',
  ]);
  // Two nudges at second 31 lead to a single request, at second 34.
  poller.nudge();
  poller.nudge();
  player.play('shore');
  await pass(4);
  expect(asked()).toEqual(['34 currently-playing']);
  // Once nobody needs it fast, the gaps are 10 and then 30 seconds; the next request would fall
  // after second 100, where this wait ends.
  demand.fast = false;
  await pass(65);
  expect(asked()).toEqual(['44 currently-playing', '74 currently-playing']);
  player.add('heron');
  Object.assign(demand, { fast: true, queue: true });
  await pass(30);
  expect(looks.at(-1)).toBe('Northern Shore, Paper Heron');
});

// Length and progress are both `ms`, so no time is left in either row. A poller that waited just
// for the rest of the song would ask without pause.
test.each([0, 200_000])(
  'a player that stands at the end of a song (%i ms) is asked no more often',
  async ms => {
    const { spotify, pass, asked } = listen();
    vi.spyOn(spotify, 'getNowPlaying').mockImplementation(async () => {
      // The replaced method sends nothing itself; this request leaves a mark in the log for each
      // look.
      await spotify.getDevices();
      const track = { ...song('Shore', 'Lanterns', ms / 1000), id: 'shore', uri: '', albumArt: null };
      return { ...track, isPlaying: true, progressMs: ms };
    });
    await pass(60);
    expect(asked().length).toBeLessThan(15);
  },
);

test('who asks while Spotify says wait is told how long, and asks nothing', async () => {
  const { state, spotify, looks, pass, asked } = listen();
  const limits: (number | null)[] = [];
  spotify.onRateLimitChange(until => void limits.push(until));
  await pass(1);
  // Set at second 1, so the wait ends at second 91.
  state.limit = 90;
  await Promise.allSettled([spotify.skip(), spotify.getDevices()]);
  // The world would answer again from here on, so the silence that follows is the connector's own
  // doing.
  state.limit = 0;
  asked();
  const seen = looks.length;
  // 90 seconds are left, told as 2 minutes: the rest is rounded up. At second 90 one second is
  // left, and that still reads as 1 minute.
  await expect(spotify.search('x')).rejects.toMatchObject({
    status: 429,
    message: expect.stringContaining('2 more minutes'),
  });
  await pass(89);
  await expect(spotify.skip()).rejects.toMatchObject({ message: expect.stringContaining('1 more minute.') });
  // Two refused requests at once still make one notice of the limit, with one deadline.
  expect([asked(), looks.length, limits]).toEqual([[], seen, [1_000_000 + 91_000]]);
  // Second 92 is past the deadline: the poller asks once and the listeners hear null.
  await pass(2);
  expect([asked().length, limits.at(-1)]).toEqual([1, null]);
});

test('a used-up allowance stops its own kind of request alone', async () => {
  const { state, player, spotify, demand, looks, pass, asked } = listen();
  demand.queue = true;
  player.play('shore');
  await pass(1);
  const day = 15 * 3600;
  // The allowance is kept for each method and path, here with 54,000 seconds to wait.
  state.spent.set('GET /search', day).set('GET /me/player/queue', day);
  await expect(spotify.search('x')).rejects.toMatchObject({ status: 429 });
  // The search has its deadline while the player's limit stays null, so playback can still be
  // followed and steered.
  expect([spotify.rateLimit()?.until, spotify.playerLimit()]).toEqual([Date.now() + day * 1000, null]);
  asked();
  await spotify.queueTrack('spotify:track:heron');
  // The song is over in 214 seconds: its length says when to look.
  await pass(216);
  // The queue can't be read any more, so the look holds the current song alone.
  expect(looks.at(-1)).toBe('Paper Heron');
  expect(asked().length).toBeLessThan(25);
  state.spent.set('GET /me/player/currently-playing', day);
  // Gives the poller time to run into the refusal; after that a whole hour must pass without a
  // request.
  await pass(20);
  asked();
  await pass(3600);
  expect(asked()).toEqual([]);
  // Skipping is another kind of request and still goes through; a throw here would fail the test.
  await spotify.skip();
});

test('an outage leaves the song on stream and is asked about less and less; a refused sign-in clears it', async () => {
  const { state, player, now, looks, pass, asked } = listen();
  player.play('shore');
  await pass(1);
  now.offline = true;
  asked();
  await pass(5 * 60);
  // The gaps double from 10 to 80 seconds and then stop at 120 instead of 160.
  expect(asked().map(line => line.split(' ')[0])).toEqual(['10', '20', '40', '80', '160', '280']);
  expect(looks).toEqual(['Northern Shore']);
  now.offline = false;
  state.keys.clear();
  // The next request is due 120 seconds after the last one, at second 400 of the clock, so two
  // minutes are enough to meet the refused sign-in.
  await pass(2 * 60);
  expect(looks[1]).toBeNull();
  expect(asked().length).toBeGreaterThan(1);
});

test('an answer that comes after the end is heard by nobody', async () => {
  const { poller, looks, pass } = listen();
  // `listen()` has already started it, so two runs are broken off here, and neither may report a
  // look or leave a timer behind.
  poller.stop();
  poller.start();
  poller.stop();
  await pass(60);
  expect(looks).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
});
