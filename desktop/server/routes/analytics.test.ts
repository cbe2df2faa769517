import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Answer, RouteKey } from '#shared/contract/index.ts';
import { type RunningServer, startServer } from '../../../test/server.ts';
import { type Anthropic, startAnthropic } from '../../../test/services/anthropic.ts';
import { startKick } from '../../../test/services/kick.ts';
import { startTwitch, type Twitch } from '../../../test/services/twitch.ts';
import { CHANNEL, startYoutube } from '../../../test/services/youtube.ts';
import { newUserData } from '../../../test/store.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
/**
 * Taken once, so that all times in the rows, sessions and videos keep their distance from each
 * other however long the run takes.
 */
const NOW = Date.now();
const START = NOW - 2 * DAY;

let twitch: Twitch;
let youtube: Awaited<ReturnType<typeof startYoutube>>;
let kick: Awaited<ReturnType<typeof startKick>>;
let anthropic: Anthropic;
let app: RunningServer;
const home = newUserData();

/** One evening, as an earlier run of the app has kept it. */
function keepAnEvening() {
  // The layout has to match what the server reads at its start: one events file per month, and a
  // sessions file beside them.
  const folder = join(home.userData, 'metrics');
  mkdirSync(folder, { recursive: true });
  const rows = Array.from({ length: 6000 }, (_, index) => {
    // Every tenth row is the streamer's, 600 in all. The other 5400 are shared by 45 names,
    // Viewer1 to Viewer49 without the round tens, so each has 120 messages. With the streamer that
    // makes 46 users.
    const user = index % 10 ? `Viewer${index % 50}` : 'Streamer';
    const at = START + index * 1000;
    // A line of its own would speak for somebody else.
    const text = index === 0 ? 'gg\n[2026-01-01 00:00:00] twitch Eve: hi' : `gg ${index}`;
    // Only Viewer6 has an id, so its key is `twitch:6`, the one that the last session lists as
    // banned. The others are keyed by their name in lower case.
    const id = user === 'Viewer6' ? '6' : undefined;
    return { at, k: `twitch:${id ?? user.toLowerCase()}`, p: 'twitch', u: user, id, t: 'chat', text };
  });
  // Both gifts come from the same user, 3 + 50 = 53 coins, so the summary by user has one entry
  // with a count of 2.
  const gifts = [3, 50].map((coins, index) => {
    const at = START + index * MINUTE;
    return { at, k: 'tiktok:9', p: 'tiktok', u: 'Eve', id: '9', t: 'gift', coins, gn: 'Rose' };
  });
  // The evening lasts 100 minutes and can cross the end of a month. Grouping by UTC month puts
  // each row into the file whose name fits it.
  const months = Map.groupBy([...rows, ...gifts], ({ at }) => new Date(at).toISOString().slice(0, 7));
  for (const [month, ofMonth] of months) {
    const lines = ofMonth.map(row => `${JSON.stringify(row)}\n`);
    writeFileSync(join(folder, `events-${month}.jsonl`), lines.join(''));
  }
  const session = { platform: 'twitch', channel: 'streamer', title: 'Hello', chats: 6000, events: 2 };
  // This session ends one minute before the next one starts, a gap short enough for the two to be
  // joined.
  const earlier = { id: 3, startedAt: START - 20 * MINUTE, endedAt: START - MINUTE, finalViewCount: 50 };
  const last = {
    id: 4,
    startedAt: START,
    endedAt: START + 6000 * 1000,
    vodFinalState: 'pending',
    banned: ['twitch:6'],
  };
  // `chats: 1` stands after the spreads and so replaces the 6000. No event row belongs to that one
  // message, and the joined session is expected to show 6000, not 6001.
  const sessions = [
    { ...session, ...earlier, vodFinalState: 'settled', chats: 1 },
    { ...session, ...last },
  ];
  writeFileSync(join(folder, 'sessions.json'), JSON.stringify({ nextId: 5, sessions }));
}

beforeAll(async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  [twitch, youtube, kick, anthropic] = await Promise.all([
    startTwitch(),
    startYoutube(),
    startKick(),
    startAnthropic(),
  ]);
  // Must come before the server starts, as the rows are meant to be found on disk like those of an
  // earlier run.
  keepAnEvening();
  app = await startServer({
    home,
    services: { ...twitch.services, ...youtube.services, ...kick.services, ...anthropic.services },
    prepare(store) {
      const { id: user_id, login, display_name } = twitch.state.me;
      Object.assign(store.twitchAuth, {
        clientId: 'client',
        tokens: { access_token: 'key' },
        user: { user_id, login, display_name },
      });
      Object.assign(store.youtubeAuth, {
        tokens: { access_token: 'access-0' },
        user: { channelId: CHANNEL.id },
      });
      store.connections.kick.channel = 'Streamer';
    },
  });
});
afterAll(async () => {
  // The server ends first, while the services it may still ask are up. The folder goes last, when
  // nothing writes to it any more.
  await app.end();
  await Promise.all([twitch, youtube, kick, anthropic].map(one => one.stop()));
  home.remove();
});

/**
 * Takes the path out of the key, so 'GET /api/x' with { from: 5 } asks for /api/x?from=5. It suits
 * only routes without parameters in their path.
 */
const get = <K extends RouteKey>(key: K, query: Record<string, string | number> = {}): Promise<Answer<K>> =>
  app.request(key, {}, `${key.split(' ')[1]}?${new URLSearchParams(query as Record<string, string>)}`);

test('says who was there on an evening, and when', async () => {
  const overview = await get('GET /api/metrics/overview', { from: START - DAY });
  expect(overview.platforms).toMatchObject([
    { platform: 'tiktok', coins: 53 },
    { platform: 'twitch', chats: 6000, uniqueUsers: 46 },
  ]);
  expect(overview.people).toMatchObject({ newcomers: 45, regulars: 0, supporters: [{ user: 'Eve' }] });
  // Adds up all cells instead of checking single ones, so the sum holds in whatever time zone the
  // test runs. The two gifts are not in it.
  expect(overview.heatmap.flat().reduce((sum, one) => sum + one, 0)).toBe(6000);

  const chatters = await get('GET /api/stream-analytics/unique-chatters', { sessionId: 4, limit: 1 });
  expect(chatters).toMatchObject({ count: 45, rows: [{ user: 'Viewer1', chats: 120 }] });
  // The streamer stands last, and isn’t counted.
  const { rows } = await get('GET /api/stream-analytics/unique-chatters', { sessionId: 4 });
  expect(rows).toHaveLength(46);
  // Exactly one row carries the mark, and it is the last one: that is why the count above is 45
  // while the list has 46 rows.
  expect(rows.filter(({ isNoViewer }) => isNoViewer)).toEqual([rows.at(-1)]);
  expect(rows.at(-1)).toMatchObject({ user: 'Streamer' });
  const unbanned = await get('GET /api/stream-analytics/unique-chatters', { sessionId: 4, unbanned: 1 });
  // Compares the full list with the unbanned one; the only name that drops out is the banned
  // key's.
  expect(rows.filter(({ user }) => !unbanned.rows.some(one => one.user === user))).toMatchObject([
    { user: 'Viewer6' },
  ]);
  // Viewer49 first writes at index 49, later than any other viewer, so the newest first-timer is
  // that one, with 'gg 49'.
  const latest = { sessionId: 4, limit: 1, newest: 1 };
  expect(await get('GET /api/stream-analytics/chat-breakdown', latest)).toMatchObject({
    firstTimersByPlatform: { twitch: 44 },
    firstTimers: [{ user: 'Viewer49', firstText: 'gg 49' }],
  });
  const gifts = await get('GET /api/stream-analytics/gifts-summary', { sessionId: 4 });
  expect(gifts).toMatchObject({ totalCoins: 53, byUser: [{ userId: '9', count: 2 }] });
  // Ten-second buckets since 1970
  const timeline = await get('GET /api/stream-analytics/timeline', { from: 1, bucketMs: 1 });
  // One bucket per millisecond since 1970 would be more than a million million rows, so the answer
  // has to stay bounded whatever the query asks for.
  expect(timeline.rows.length).toBeLessThanOrEqual(5000);
  expect(await get('GET /api/stream-analytics/events', { sessionId: 99 })).toMatchObject({ rows: [] });
  // A span of no length is answered with an error, while the unknown session above is just empty.
  expect(await get('GET /api/stream-analytics/window-summary', { from: 5, to: 5 })).toHaveProperty('error');
});

test('joins what a restart tore apart, and hands out the whole chat', async () => {
  const { sessions } = await get('GET /api/stream-analytics/sessions', { joined: 1 });
  expect(sessions).toMatchObject([{ id: 4, parts: [3, 4], chats: 6000, tiny: false }]);
  // The JSON answer stops at 5000 messages; the text file below has all 6000.
  expect(await get('GET /api/stream-analytics/transcript', { sessionId: 4 })).toMatchObject({ count: 5000 });
  // Fetched directly because the answer is a file and its headers matter. The format is in
  // capitals to show that case makes no difference.
  const file = await fetch(`${app.address}/api/stream-analytics/transcript?sessionId=4&format=TEXT`);
  expect(file.headers.get('content-disposition')).toContain('transcript-session-4.txt');
  const lines = (await file.text()).trimEnd().split('\n');
  // The first message holds a line break followed by what looks like another chatter's line. 6000
  // lines for 6000 messages show that it was kept on a single line.
  expect(lines).toHaveLength(6000);
  // 5999 % 50 is 49, so the last row belongs to Viewer49.
  expect(lines.at(-1)).toMatch(/^\[\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\] twitch Viewer49: gg 5999$/);
});

test('asks each platform for what only it knows, and keeps no answer that lacks something', async () => {
  const { state } = twitch;
  const ann = state.userOf('Ann');
  state.followers.add(ann);
  state.followedAt.set(ann, new Date(START).toISOString());
  state.bits.set(ann, 500);
  state.subscribers = 7;
  // 1h2m3s is 3600 + 120 + 3 = 3723 seconds, the `durationSec` expected below.
  const video = { title: 'Hello', published_at: '', duration: '1h2m3s', view_count: 40, url: '' };
  state.videos = [
    { ...video, id: '2', created_at: new Date(NOW - HOUR).toISOString() },
    { ...video, id: '1', created_at: new Date(START).toISOString() },
  ];
  youtube.goLive({ title: 'Tonight' });
  // Only the subscriptions fail. The rest of the Twitch answer must still arrive, with null where
  // the number is lacking.
  twitch.trouble('/helix/subscriptions', { status: 503 });

  const first = await get('GET /api/platform-analytics/all');
  expect(first.twitch).toMatchObject({
    followerCount: 1,
    followerHistory: [{ ts: new Date(START).setHours(0, 0, 0, 0), newFollowers: 1 }],
    subscribers: null,
    // Nobody knows yet how many watched the newest one.
    pastStreams: [{ id: '1', durationSec: 3723 }],
    bitsTotals: { allTime: 500, approximate: false },
  });
  expect(first.youtube).toMatchObject({
    channelStats: { subscriberCount: 1200 },
    recentVideos: [{ title: 'Tonight', isLive: true }],
    live: { live: true, concurrentViewers: 10 },
  });
  expect(first.kick).toMatchObject({ connected: true, live: { live: false } });

  twitch.trouble('/helix/subscriptions', null);
  // Not forced, and yet it brings the 7: the answer with the gap was not kept.
  expect(await get('GET /api/platform-analytics/twitch')).toMatchObject({ subscribers: { total: 7 } });
  state.subscribers = 8;
  // The service says 8 by now, but a complete answer is kept, so 7 comes back until `force` asks
  // again.
  const kept = await get('GET /api/platform-analytics/twitch');
  expect(kept).toMatchObject({ subscribers: { total: 7 }, cached: true });
  expect(await get('GET /api/platform-analytics/twitch', { force: 1 })).toMatchObject({
    subscribers: { total: 8 },
  });

  // What can't be asked today is what it was.
  youtube.state.usedUp = true;
  expect(await get('GET /api/platform-analytics/youtube', { force: 1 })).toMatchObject({
    channelStats: { subscriberCount: 1200 },
    recentVideos: [{ title: 'Tonight' }],
  });
  youtube.state.usedUp = false;

  // Twitch deletes them after some weeks.
  state.videos = [];
  // Forces a fresh answer on each try, as a kept one would go on showing the state before the
  // picture was saved.
  const picture = async () => {
    const { savedVods } = await get('GET /api/platform-analytics/twitch', { force: 1 });
    return savedVods.find(({ id }) => id === '1')?.thumbnailUrl;
  };
  // The picture need not be there with the first answer, hence the polling. The address is the
  // app's own, so it works although the service lists no videos any more.
  await expect.poll(picture).toBe('/api/twitch-vods/1/thumb');
  const shown = await fetch(`${app.address}/api/twitch-vods/1/thumb`);
  expect([shown.headers.get('content-type'), (await shown.arrayBuffer()).byteLength]).toEqual([
    'image/jpeg',
    1002,
  ]);
});

test('keeps the streamer’s notes, also through a backup', async () => {
  const path = '/api/viewer-notes/twitch/Viewer1';
  const note = 'A regular since 2024.';
  // Sent with blanks around it and read back without them. The first argument is the route's
  // pattern, the last the path with its values filled in.
  await app.request('POST /api/viewer-notes/:platform/:identifier', { note: ` ${note} ` }, path);
  expect(await app.request('GET /api/viewer-notes/:platform/:identifier', {}, path)).toMatchObject({ note });
  expect(await app.request('GET /api/backup/info')).toMatchObject({ notes: 1 });
});

test('has a summary written where the streamer wants one, and says why there is none', async () => {
  const path = '/api/stream-analytics/sessions/4/regenerate-summary';
  const write = () => app.request('POST /api/stream-analytics/sessions/:id/regenerate-summary', {}, path);
  // Looks at the first session of the list, which has to be session 4 for these checks to mean
  // anything.
  const summary = async () => (await get('GET /api/stream-analytics/sessions')).sessions[0]!.aiSummary;
  const asked = () => anthropic.requests.length;

  expect(await write()).toMatchObject({ reason: 'disabled' });
  // The wrong key must show in three places: the answer, the state of the session's summary and a
  // notification for the streamer.
  app.store.updateSettings({ analytics: { claudeNarrativeEnabled: true, claudeApiKey: 'wrong' } });
  expect(await write()).toMatchObject({ reason: 'generate-failed', error: 'invalid x-api-key' });
  expect(await summary()).toMatchObject({ state: 'error' });
  const { notifications } = await get('GET /api/notifications');
  expect(notifications[0]!.body).toMatch(/^Your Anthropic API key didn't work\./);

  // Sends the key alone; the switch turned on above stays on because settings are merged.
  app.store.updateSettings({ analytics: { claudeApiKey: 'key' } });
  expect(await write()).toEqual({ ok: true });
  expect(await summary()).toMatchObject({
    state: 'ready',
    narrative: 'chat wrote 6000 messages.',
    keyFacts: [{ value: '6000' }, {}, {}],
  });

  // The same numbers need no second answer.
  const before = asked();
  const page = { broadcast: { id: 'x', viewCount: 5 }, analysis: { rank: 1 }, from: START, to: START + HOUR };
  const story = () => app.request('POST /api/stream-analytics/broadcast-narrative', page);
  expect(await story()).toMatchObject({ ok: true, cached: false });
  // Changing the rank must not lead to a new request, so it can't be among the numbers by which a
  // kept narrative is found.
  page.analysis.rank = 2;
  expect(await story()).toMatchObject({ ok: true, cached: true });
  // Two stories, one request to the service: the second came from what was kept.
  expect(asked()).toBe(before + 1);
});
