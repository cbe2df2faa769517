/*
 * Runs the stream analytics together with the viewer metrics on real files in a temporary folder,
 * and checks what becomes of a stream through quits, kills, sleep, clock changes and data in older
 * shapes. Chat lines go through `send` and news of the platforms through `hear`, which also moves
 * the shared `record` that the analytics read. Only the date is faked, so a test moves time by
 * hand and polls for whatever is done in the background. A restart is a stop or a kill, then
 * `record` passed through savedRecord and afterRestart, then another `start` on the same data.
 */
import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { t, tp } from '../../../../src/i18n/node.ts';
import { event, line } from '../../../../test/hub.ts';
import { keeperIn, saveAll } from '../../../../test/keeper.ts';
import { newUserData } from '../../../../test/store.ts';
import { NO_STREAM, nextRecord, type StreamNews, type StreamRecord } from '../../../hub/stream/record.ts';
import { afterRestart, savedRecord } from '../../../hub/stream/saved.ts';
import { normalize } from '../../../platforms/index.ts';
import type { Ask } from '../ask.ts';
import * as logs from '../logs.thread.ts';
import { createViewerMetrics } from '../viewers/index.ts';
import { createStreamAnalytics } from './index.ts';

const MINUTE = 60_000;
const EVENING = Date.UTC(2026, 0, 31, 20);

/**
 * The folder that the next `start` opens. `kill` replaces it, so read it anew after a kill and
 * keep no path from before.
 */
let home: ReturnType<typeof newUserData>;
let homes: (typeof home)[];
/**
 * Lives outside the app under test, as what is known of the stream has to outlast a restart.
 */
let record: StreamRecord;
/**
 * One entry for each call of onCounted, as "id: text". It shows which stream a line went to, and
 * would show a line that was told twice.
 */
let logged: string[];
let bell: string[];
/**
 * Read through a function at each call, so a test can change it while the app runs.
 */
let channel: string;
let running: { stop(): Promise<void> }[];

beforeEach(() => {
  home = newUserData();
  homes = [home];
  record = NO_STREAM;
  logged = [];
  bell = [];
  channel = '';
  running = [];
  // Files and sockets keep their own time.
  vi.useFakeTimers({ toFake: ['Date'], now: EVENING });
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(async () => {
  // Comes before the folders go, as a running app may still save to them. Apps that a test has
  // stopped itself are stopped a second time here, so `stop` has to bear that.
  for (const { stop } of running) await stop();
  for (const { remove } of homes) remove();
});

/**
 * The log questions run right here, looked up by the name of their function, instead of in a
 * thread.
 */
const questions: Record<string, (...asked: never[]) => unknown> = { ...logs };
const ask = (async (name: string, ...asked: never[]) => questions[name]!(...asked)) as Ask;
/**
 * Moves the date and nothing else: no timer fires by it, and a negative number sets the clock
 * back.
 */
const pass = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE);

async function start() {
  const keeper = keeperIn(home.userData);
  const metrics = createViewerMetrics({
    keeper,
    names: () => ({ own: ['streamer'], samples: [] }),
    channel: () => channel,
    onJoined: () => {},
  });
  // The streams are built on these metrics, so they begin only once the metrics are ready.
  await metrics.ready;
  const streams = createStreamAnalytics({
    keeper,
    onFiled: () => {},
    store: { settings: { analytics: {} } } as never,
    viewers: metrics,
    ask,
    stream: () => record.stream,
    onCounted: ({ text }, { id }) => void logged.push(`${id}: ${text}`),
    // Twitch refuses every request, so whatever a test finds comes from the messages, the record
    // and the files.
    askTwitch: async () => ({ status: 401, body: null }),
    twitchUserId: () => '',
    notifications: { add: ({ title, body }) => void bell.push(`${title}: ${body}`) as never },
    createMessage: () => Promise.reject(new Error('no model')),
    packaged: false,
    t,
    tp,
  });
  await streams.start();
  // Both sides get the very same row. The clock moves on by 1 ms after each message, so no two
  // share a time unless a test sets the clock back, and "now" is already later than the last line.
  const send = (message: ShownMessage) => {
    const row = metrics.toRow(normalize(message));
    metrics.record(row);
    vi.setSystemTime(Date.now() + 1);
    streams.record(row, message);
  };
  // `record` is replaced first, because the analytics ask for it through `stream` while they
  // handle streamMoved. Without a stream there is nobody to tell.
  const hear = (news: StreamNews) => {
    record = nextRecord(record, news, Date.now());
    if (record.stream) streams.on.streamMoved?.(record.stream);
  };
  /** The platform says so itself. */
  const live = (platform: string, isLive: boolean, startedAt = 0) =>
    hear({ type: 'platform', platform, report: { live: isLive, source: 'stream', startedAt } });
  /** Somebody looks twice a minute. */
  const watch = (minutes: number) => {
    // Small steps matter: one big jump would look like a PC that slept. watch(4) gives eight
    // ticks, each with its own `time` news, by which waiting periods can run out.
    for (let half = 0; half < minutes * 2; half++) {
      pass(0.5);
      hear({ type: 'time' });
    }
  };
  const stop = async () => {
    // The streams stop before the metrics they are built on, and saveAll comes last so that the
    // changes of both reach the disk before the next start reads it.
    await streams.stop();
    await metrics.stop();
    await saveAll();
  };
  const { written, allUsers } = metrics;
  const app = { ...streams, send, hear, live, watch, stop, written, allUsers };
  running.push(app);
  return app;
}
/** The next start finds what is on disk by now: in this process, the killed one goes on saving to its own folder. */
function kill() {
  // Nothing is stopped or flushed, so the copy holds only what was saved by now. Temporary files
  // stay behind, as they may be half written or gone in the middle of the copying.
  const { userData } = home;
  home = newUserData();
  homes.push(home);
  cpSync(userData, home.userData, { recursive: true, filter: path => !path.endsWith('.tmp') });
  record = afterRestart(savedRecord(record, true), Date.now());
}
const online = event('stream_online', { user: 'ねこ' });

it('counts whatever came since a platform had the stream, once, and no line beside it', async () => {
  const { send, live, watch, getCurrent, endSession, listSessions, spanOf, summarizeWindow, written } =
    await start();
  // Written a minute before `startedAt`, so it must be missing from the two chats below.
  send(line({ text: 'too early' }));
  watch(1);
  const startedAt = Date.now();
  send(line({ text: 'first' }));
  // Nobody knows of the stream yet.
  expect(getCurrent()).toBeNull();
  watch(1);
  // The start lies a minute back, so the line from before this news is taken in afterwards and
  // still told just once.
  live('kick', true, startedAt);
  send(line({ text: 'second' }));
  expect(getCurrent()).toMatchObject({ id: 1, platform: 'kick', chats: 2, startedAt, isLive: true });
  expect(logged).toEqual(['1: first', '1: second']);
  await written();
  // The same span counted from the logs has to agree with the count that was kept live.
  const { from, to } = spanOf(1)!;
  expect(await summarizeWindow(from, to)).toMatchObject({ chats: 2 });

  // Whoever still writes after an end by hand opens no new one, until it has gone on for long.
  watch(5);
  endSession();
  watch(9);
  send(line());
  expect(getCurrent()).toBeNull();
  // Eleven minutes after the end by hand the next line opens stream 2. That one holds a single
  // chat, so the line after nine minutes belongs to neither stream.
  watch(2);
  send(line());
  expect(listSessions(9).map(({ id, chats }) => [id, chats])).toEqual([
    [2, 1],
    [1, 2],
  ]);
});

it('stays one through a quiet hour and the end of Twitch, with its last title and true length', async () => {
  const { send, hear, live, watch, getCurrent, listSessions } = await start();
  // One minute old when TikTok goes live, and already too old to belong to the stream.
  send(line({ platform: 'tiktok', text: 'the day before' }));
  watch(1);
  // TikTok's chat is there before its word that somebody is live.
  send(line({ platform: 'tiktok' }));
  live('tiktok', true);
  // No start was given, yet the line from just before the news counts, and the earlier one
  // doesn't.
  expect(logged).toHaveLength(1);
  watch(1);
  live('twitch', true);
  send(online);
  for (const title of ['Hello', 'Late night']) hear({ type: 'about', title, category: 'Chess' });
  watch(60);
  expect(getCurrent()).toMatchObject({ id: 1, platform: 'twitch', channel: 'ねこ', title: 'Late night' });
  // TikTok still has the stream, so losing Twitch ends nothing and the half hour that follows
  // belongs to it.
  live('twitch', false);
  watch(30);
  send(line({ platform: 'tiktok' }));
  expect(bell).toEqual([]);

  // Now the last platform is gone. The end is set at once, but the bell rings only after the
  // minutes in which the stream could have come back.
  live('tiktok', false);
  // It may come back, and is no live stream any more.
  expect(listSessions(9)).toMatchObject([{ id: 1, endedAt: Date.now() }]);
  expect(listSessions(9)[0]).not.toHaveProperty('isLive');
  watch(4);
  const [stream, ...others] = listSessions(9);
  expect(others).toEqual([]);
  const platforms = ['tiktok', 'twitch'];
  expect(stream).toMatchObject({ chats: 2, game: 'Chess', endedReason: 'stream_offline', platforms });
  // 1 minute with TikTok alone, 60 with both and 30 after Twitch make 91. The four minutes of
  // waiting don't count.
  expect(Math.round((stream!.endedAt - stream!.startedAt) / MINUTE)).toBe(91);
  expect(bell).toEqual([expect.stringContaining(' · 1 h 31 min.')]);
});

it('counts whoever writes after the end only where the stream goes on', async () => {
  const { send, live, watch, getCurrent, listSessions } = await start();
  // Leaves a line one minute after the end, while it is still open whether the stream goes on.
  const comesAndGoes = (text: string) => {
    live('kick', false);
    watch(1);
    send(line({ text }));
  };
  live('kick', true);
  send(line({ text: 'hello' }));
  watch(5);
  comesAndGoes('are you gone?');
  // The line is held back until that is known: it joins the count when Kick returns, and is left
  // out when Kick stays away.
  expect(getCurrent()).toMatchObject({ chats: 1 });
  live('kick', true);
  expect(getCurrent()).toMatchObject({ chats: 2 });
  watch(5);
  comesAndGoes('good night');
  watch(5);
  expect(getCurrent()).toBeNull();
  expect(listSessions(9)).toMatchObject([{ chats: 2 }]);
  // onCounted hears of all three lines, including the goodbye that the filed count of 2 leaves
  // out.
  expect(logged).toEqual(['1: hello', '1: are you gone?', '1: good night']);
});

it('takes only viewers for chatters, and hearts for no end of a silence', async () => {
  const { send, live, getCurrent, endSession, getSession, summarizeWindow, spanOf, written } = await start();
  live('tiktok', true, Date.now());
  const say = (user: string, text: string) => send(line({ platform: 'tiktok', user, text }));
  say('Ann', 'hello hello hello');
  // Eight minutes with nothing but likes and joins, which must leave the silence after Ann's line
  // unbroken.
  for (let minute = 0; minute < 8; minute++) {
    pass(1);
    send(event('like', { platform: 'tiktok', user: 'Ben', value: 15 }));
    send(event('join', { platform: 'tiktok', user: 'Ben' }));
  }
  say('Nightbot', 'discord discord discord');
  pass(2);
  send(event('follow', { platform: 'tiktok', user: 'Cleo' }));
  pass(1);
  say('Streamer', 'welcome welcome welcome');
  // All three lines are chat, but only Ann is a chatter, and the words of the bot and the streamer
  // stay out although each was used three times too.
  const counts = { chats: 3, uniqueChatters: 1, topWords: [{ w: 'hello', n: 3 }] };
  const stream = getCurrent()!;
  expect(stream).toMatchObject(counts);
  expect(Math.round(stream.longestGapMs / MINUTE)).toBe(8);
  // Buckets are 30 seconds wide: 8 minutes fall into 480 / 30 = 16. The follow ended the next
  // silence, so one minute is left before the streamer's line, which is bucket 2; without the
  // follow it would be three minutes and bucket 6.
  expect(stream.gapBuckets.flatMap((count, bucket) => (count ? [bucket] : []))).toEqual([2, 16]);
  // Nobody answers the goodbye.
  pass(14);
  endSession();
  await written();
  const { from, to } = spanOf(1)!;
  // The filed stream and the recount from the logs must both include the silence after the last
  // line: 14 minutes, longer than the 8 from before, and dated at the end of the stream.
  for (const { longestGapMs, longestGapAt, ...found } of [getSession(1)!, await summarizeWindow(from, to)]) {
    expect(found).toMatchObject(counts);
    expect([Math.round(longestGapMs / MINUTE), longestGapAt]).toEqual([14, to]);
  }
});

it('takes the time for no silence in which it was closed, and the stream for over as soon as it is', async () => {
  const startedAt = Date.now();
  // Starts the app again while Kick still reports the same start. The poll is needed because the
  // earlier stream is taken up in the background.
  async function goOn() {
    record = afterRestart(savedRecord(record, true), Date.now());
    const app = await start();
    app.live('kick', true, startedAt);
    await expect.poll(app.getCurrent).toMatchObject({ id: 1, isLive: true });
    return app;
  }
  let app = await goOn();
  for (let run = 0; run < 3; run++) {
    app.send(line({ platform: 'kick', user: 'Ann' }));
    pass(1);
    await app.stop();
    pass(10);
    app = await goOn();
    pass(1);
  }
  app.send(line({ platform: 'kick', user: 'Ann' }));
  const { chats, longestGapMs } = app.getCurrent()!;
  expect([chats, Math.round(longestGapMs / MINUTE)]).toEqual([4, 2]);

  await app.stop();
  const quitAt = Date.now();
  pass(120);
  record = afterRestart(savedRecord(record, true), Date.now());
  // Nobody reports a live stream this time, so it has to end about when the app quit, not two
  // hours later.
  const last = (await start()).getCurrent()!;
  expect(last.isLive).toBeUndefined();
  expect(quitAt - last.endedAt).toBeLessThan(2 * MINUTE);
});

it('counts newcomers whose first line came before the app knew everybody again', async () => {
  const { send, live, getCurrent } = await start();
  // This makes Old a known viewer before the stream, so the line within it is no first one.
  send(line({ user: 'Old' }));
  pass(10);
  const startedAt = Date.now();
  for (const user of ['Old', 'Ann', 'Ann']) send(line({ user }));
  // Has points from another PC.
  send(line({ user: 'Regular', firstTimeChatter: false }));
  live('twitch', true, startedAt);
  // Old, Ann and Regular are three chatters. Only Ann is new, and her second line doesn't count
  // her again; Regular is ruled out by the flag on the message.
  expect(getCurrent()).toMatchObject({ uniqueChatters: 3, firstTimeChatters: 1 });
});

it('ends a stream that was started by hand half an hour after the last line', async () => {
  const { send, startSession, getCurrent, listSessions } = await start();
  startSession({ title: 'Tonight' });
  pass(29);
  send(line());
  expect(getCurrent()).toMatchObject({ chats: 1, title: 'Tonight' });
  // The PC sleeps, which is no stream.
  pass(8 * 60);
  send(line());
  const [slept] = listSessions(1);
  // The last line came after 29 minutes, and 30 more make 59. The end is reckoned from that line,
  // not from the moment after the sleep when it is noticed.
  expect([slept!.endedReason, Math.floor((slept!.endedAt - EVENING) / MINUTE)]).toEqual(['idle', 59]);
});

it('goes on after a kill in mid-stream with every line, and else knows what had happened', async () => {
  const first = await start();
  const startedAt = Date.now();
  first.live('twitch', true, startedAt);
  first.hear({ type: 'about', title: 'Hello', category: '' });
  // Four people write five lines each, and only the first line of each carries the flag of a
  // newcomer.
  for (let index = 0; index < 20; index++) {
    first.send(
      line({ user: `v${index % 4}`, text: `gg ${index}`, firstTimeChatter: index < 4 || undefined }),
    );
  }
  first.send(event('gift', { user: 'Bob', value: '5x' }));
  const note = () => readFileSync(join(home.userData, 'metrics', 'open-session.json'), 'utf8');
  // Wait for the note and the logs to be on disk, since the kill copies nothing that is still in
  // memory.
  await expect.poll(note).toContain('Hello');
  await first.written();

  pass(1);
  kill();
  const second = await start();
  // The stream is known from the disk, but it isn't the current one until a platform reports it
  // again.
  expect(second.getCurrent()).toBeNull();
  second.send(line({ platform: 'tiktok', user: 'v0', text: 'still here' }));
  // It may be killed again before a platform has the stream.
  const told = () => logged.filter(text => text === '1: still here');
  expect(told()).toHaveLength(1);
  const resumedAt = Date.now();
  second.live('twitch', true, startedAt);
  // 20 lines and the one after the restart make 21 chats. There are five chatters because v0 on
  // TikTok is someone else than v0 of the first 20 lines; Bob only sent a gift.
  await expect.poll(second.getCurrent).toMatchObject({ id: 1, chats: 21, uniqueChatters: 5, title: 'Hello' });
  expect(told()).toHaveLength(1);
  // The old note is still in the folder, so only a time after the resumption proves that the
  // second run has saved its own before it is killed.
  await expect.poll(() => JSON.parse(note()).at).toBeGreaterThan(resumedAt);
  await second.written();

  pass(1);
  kill();
  const third = await start();
  // No platform comes back this time. After four minutes the stream is filed as ended by the
  // shutdown, with everything from both earlier runs.
  pass(4);
  third.hear({ type: 'time' });
  await expect.poll(() => third.listSessions(9)).toHaveLength(1);
  expect(third.listSessions(1)).toMatchObject([
    { id: 1, endedReason: 'shutdown', vodFinalState: 'pending', chats: 21, firstTimeChatters: 5 },
  ]);
  // Once it is on disk.
  await expect.poll(() => bell).toHaveLength(1);
});

it('closes the stream that an older version left open', async () => {
  const first = await start();
  first.send(line({ user: 'Ann' }));
  first.send(event('superchat', { platform: 'youtube', user: 'Bob', value: '$2.50' }));
  await first.stop();
  const about = { id: 7, startedAt: EVENING, channel: '', platform: 'twitch', title: 'Old', game: '' };
  const note = join(home.userData, 'metrics', 'open-session.json');
  // The older shape has its counts beside `about` and here none of the chats, so the one chat
  // below can only come from the logs. The superchat is in both places and must not add up to 5.
  writeFileSync(note, JSON.stringify({ about, superchatsValue: 2.5, at: EVENING + 5 * MINUTE }));
  pass(10);
  const second = await start();
  // The end is the time of the note, as that is when the stream was last known to run; the start
  // ten minutes later says nothing about it.
  expect(second.listSessions(9)).toMatchObject([
    { id: 7, title: 'Old', chats: 1, superchatsValue: 2.5, endedAt: EVENING + 5 * MINUTE },
  ]);
  // Numbers go on after the highest one in use, although that stream was never in the list of
  // filed ones.
  expect(second.startSession({})).toBe(8);
});

it('counts a stream that was torn apart anew for another channel', async () => {
  const { send, startSession, endSession, listStreams, written } = await start();
  for (const streamChannel of ['ann', 'friend', 'ann']) {
    // Ann's second start cuts the evening into streams 1 and 2, with the friend's line in the
    // first.
    if (streamChannel === 'ann') startSession({});
    send(line({ platform: 'tiktok', streamChannel }));
    pass(11);
  }
  endSession();
  await written();
  expect(await listStreams(9)).toMatchObject([{ parts: [1, 2], chats: 3 }]);
  // Lines from another channel drop out now: the friend's goes and Ann's two stay, while the parts
  // remain the same.
  channel = 'ann';
  expect(await listStreams(9)).toMatchObject([{ parts: [1, 2], chats: 2 }]);
});

it('knows earlier streams although their file is damaged', async () => {
  const first = await start();
  first.startSession({ title: 'Tonight' });
  first.endSession();
  await first.stop();
  await (await start()).stop();
  // Breaks off in the middle, so neither the list nor the next number can be read from here. Both
  // have to be recovered, or the new stream would take number 1 again.
  writeFileSync(join(home.userData, 'metrics', 'sessions.json'), '{"nextId":');
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const second = await start();
  expect(second.listSessions(9)).toMatchObject([{ id: 1, title: 'Tonight' }]);
  expect(second.startSession({})).toBe(2);
});

it('counts streams of an older version once more, which took the streamer and bots for chatters', async () => {
  const first = await start();
  for (const chatters of [['Ann', 'Nightbot', 'Streamer'], ['Ben']]) {
    first.startSession({});
    for (const user of chatters) first.send(line({ user, text: 'hello' }));
    pass(30);
    first.endSession();
    pass(1);
  }
  await first.stop();
  const path = join(home.userData, 'metrics', 'sessions.json');
  // Without `olderThan` the file passes for one from before, which makes the next start count its
  // streams anew.
  const { olderThan: _, ...saved } = JSON.parse(readFileSync(path, 'utf8'));
  // Of the second one, most of the log is gone.
  const older = [{ uniqueChatters: 3 }, { uniqueChatters: 9, chats: 40 }];
  const sessions = saved.sessions.map((session: object, index: number) => ({ ...session, ...older[index] }));
  writeFileSync(path, JSON.stringify({ ...saved, sessions }));
  const second = await start();
  const chatters = () => second.listSessions(9).map(({ uniqueChatters }) => uniqueChatters);
  // The newest comes first. Its log holds 1 chat of the 40 on file, so the old 9 is kept rather
  // than replaced by a worse number; the other drops from 3 to Ann alone.
  await expect.poll(chatters).toEqual([9, 1]);
  await second.stop();
  // The mark is back on disk, which keeps the recount from being done at every start.
  expect(JSON.parse(readFileSync(path, 'utf8')).olderThan).toBe(1);
});

it('greets nobody whom moderators have removed, also after a restart', async () => {
  let app = await start();
  const startedAt = Date.now();
  app.live('kick', true, startedAt);
  app.on.shown?.({ kind: 'moderation', platform: 'kick', userId: '7' });
  // A `msgId` means that a single message was removed, so user 8 isn't among the banned below.
  app.on.shown?.({ kind: 'moderation', platform: 'kick', userId: '8', msgId: 'a' });
  app.on.shown?.({ kind: 'moderation', platform: 'kick', userId: '9' });
  await app.stop();
  record = afterRestart(savedRecord(record, true), Date.now());
  app = await start();
  app.live('kick', true, startedAt);
  const banned = () => [...app.bannedWithin(startedAt, Date.now())];
  // Polled, as the removals from before the restart are read back in the background.
  await expect.poll(banned).toEqual(['kick:7', 'kick:9']);
  // A timeout is over.
  app.send(line({ platform: 'kick', user: 'Ann', userId: '9' }));
  expect(banned()).toEqual(['kick:7']);
  app.endSession();
  expect(banned()).toEqual(['kick:7']);
});

it('remembers when a deleted stream ran: its video would bring it back', async () => {
  const first = await start();
  first.startSession({});
  pass(30);
  first.endSession();
  expect(first.deleteSessions([1]).deleted).toBe(1);
  await first.stop();
  // After a restart the stream itself is gone from the list, but its start and end are still there
  // to recognize its video by.
  const [{ startedAt, endedAt }] = (await start()).deleted() as [{ startedAt: number; endedAt: number }];
  expect(endedAt - startedAt).toBe(30 * 60_000);
});

it('goes on with the same stream after a quit, and files one that is over by the next start', async () => {
  const first = await start();
  const startedAt = Date.now();
  first.live('kick', true, startedAt);
  first.hear({ type: 'about', title: 'Hello', category: '' });
  const fragments = [{ type: 'emote', text: 'Kappa' }];
  first.send(line({ platform: 'kick', user: 'Ann', fragments, firstTimeChatter: true } as never));
  first.send(event('superchat', { platform: 'youtube', user: 'Bob', amountMicros: 2_500_000 }));
  first.watch(26);
  await first.stop();
  // Quitting in mid-stream isn't the end of it, so there is no summary yet.
  expect(bell).toEqual([]);
  const closed = () => {
    record = afterRestart(savedRecord(record, true), Date.now());
  };

  pass(1);
  closed();
  const second = await start();
  // Listed at once with what was saved, before any platform has confirmed that it goes on.
  expect(second.listSessions(9)).toMatchObject([{ id: 1, chats: 1 }]);
  second.live('kick', true, startedAt);
  await expect.poll(second.getCurrent).toMatchObject({ id: 1, chats: 1, superchatsValue: 2.5, startedAt });
  second.hear({ type: 'about', title: 'Later', category: '' });
  second.send(line({ platform: 'kick', user: 'Ann', fragments } as never));
  // One Kappa from before the quit and one from after it: the earlier count is carried on, neither
  // lost nor added twice.
  expect(second.getCurrent()!.topEmotes).toEqual([{ e: 'Kappa', n: 2 }]);
  second.watch(10);
  await second.stop();

  // The next evening.
  pass(20 * 60);
  record = NO_STREAM;
  const third = await start();
  expect(third.listSessions(9)).toMatchObject([
    { id: 1, chats: 2, title: 'Later', topEmotes: [{ e: 'Kappa', n: 2 }], startedAt },
  ]);
  // 26 minutes, 1 with the app closed and 10 more make 37. The 20 hours until the next start are
  // no part of it.
  expect(Math.round((third.listSessions(1)[0]!.endedAt - startedAt) / MINUTE)).toBe(37);
  // That is no news any more: it says which one it was.
  expect(bell).toEqual([
    expect.stringMatching(/^Your stream of .+31: 2 chats · 1 chatter · 1 first-timer · 37 min stream\.$/),
  ]);
});

it('goes on with the stream that an older version filed at the quit', async () => {
  const first = await start();
  const startedAt = Date.now();
  first.live('kick', true, startedAt);
  // It knew TikTok's viewers by name alone.
  for (const user of ['Ann', 'Bea']) first.send(line({ platform: 'tiktok', user }));
  first.watch(5);
  await first.stop();
  const file = (name: string) => join(home.userData, 'metrics', name);
  // Turns the note into what was filed at a quit before: `about` and the counts in one flat entry
  // among the sessions, and no open stream.
  const { about, counts: told } = JSON.parse(readFileSync(file('open-session.json'), 'utf8'));
  const filed = { ...about, ...told, endedAt: Date.now(), endedReason: 'shutdown' };
  writeFileSync(file('sessions.json'), JSON.stringify({ nextId: 2, sessions: [filed] }));
  writeFileSync(file('open-session.json'), 'null');

  record = afterRestart(savedRecord(record, true), Date.now());
  const second = await start();
  second.live('kick', true, startedAt);
  await expect.poll(second.getCurrent).toMatchObject({ id: 1, chats: 2, startedAt, isLive: true });
  // Ann comes with an id now, while she was counted by name. keyAmong finds her under the name, so
  // there are still two chatters.
  second.send(line({ platform: 'tiktok', user: 'Ann', platformUserId: '7' } as never));
  second.live('kick', false);
  second.watch(4);
  const counts = { chats: 3, uniqueChatters: 2, firstTimeChatters: 2 };
  expect(second.listSessions(9)).toMatchObject([{ id: 1, ...counts, endedReason: 'stream_offline' }]);
  // Counted anew, too, now that Ann’s id is known.
  await second.written();
  expect(await second.summarizeWindow(startedAt, Date.now())).toMatchObject(counts);
});

it('counts every line once though the PC’s clock is put right in mid-stream, and the app restarts then', async () => {
  // Three minutes back, so that even with the clock put back by three the lines still fall within
  // the stream.
  const startedAt = Date.now() - 3 * MINUTE;
  async function goOn() {
    const app = await start();
    app.live('twitch', true, startedAt);
    await expect.poll(app.getCurrent).not.toBeNull();
    for (const text of ['a', 'b', 'c']) app.send(line({ user: 'Ann', text }));
    return app;
  }
  const first = await goOn();
  pass(-3);
  // Stamped earlier than a, b and c although it was written after them, so the order of times is
  // no longer the order of lines.
  first.send(line({ user: 'Ann', text: 'd' }));
  await first.stop();
  record = afterRestart(savedRecord(record, true), Date.now());
  const second = await goOn();
  // Three lines, then d, then three more make 7. The lines of the first run are dated ahead of the
  // second start and must be neither skipped nor read twice.
  expect(second.getCurrent()).toMatchObject({ id: 1, chats: 7 });
  await second.stop();
  pass(5);
  record = afterRestart(savedRecord(record, true), Date.now());
  const third = await goOn();
  expect(third.getCurrent()).toMatchObject({ id: 1, chats: 10 });
  // The count per viewer is kept apart from that of the stream and has to arrive at the same 10,
  // all of them Ann's.
  expect([...third.allUsers().values()].map(({ chats }) => chats)).toEqual([10]);
});

it('begins a stream now though the last one ended by a clock that was two hours ahead', async () => {
  // Everything up to the next change of the clock happens two hours ahead of the right time.
  pass(120);
  const first = await start();
  first.live('twitch', true, Date.now());
  first.watch(10);
  first.live('twitch', false);
  first.watch(4);
  await first.stop();
  // By the right clock the first stream now ends 116 minutes in the future: it ended at 130
  // minutes, and now it is 14.
  pass(-120);
  record = afterRestart(savedRecord(record, true), Date.now());
  const second = await start();
  const startedAt = Date.now();
  second.live('twitch', true, startedAt);
  second.send(line({ user: 'Ann' }));
  // The new stream keeps its own start and gets its own number. It is neither taken for the first
  // one nor moved behind that one's end.
  expect(second.getCurrent()).toMatchObject({ id: 2, startedAt, chats: 1 });
});
