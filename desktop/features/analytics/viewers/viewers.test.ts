/*
 * Runs the viewer metrics against real files in a user folder made anew for each test. Messages go
 * through normalize, toRow and record; the tests then look at the totals in memory, at the logged
 * lines, or at what another start makes of the same folder. Calling start() again is how a restart
 * is played, often after the saved totals were changed by hand to look like those of older
 * versions. Whatever was started is listed in running, so that it can be stopped before the folder
 * goes.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { t } from '../../../../src/i18n/node.ts';
import { event, line } from '../../../../test/hub.ts';
import { keeperIn, saveAll } from '../../../../test/keeper.ts';
import { newUserData } from '../../../../test/store.ts';
import { normalize } from '../../../platforms/index.ts';
import type { Ask } from '../ask.ts';
import { createViewerAnswers } from './answers.ts';
import { createViewerMetrics, type ViewerMetrics } from './index.ts';
import { ownChannel } from './ownChannel.ts';
import { userHistory } from './queries/history.ts';
import { overview, platformBreakdown } from './queries/index.ts';
import { listViewers } from './search.ts';

let home: ReturnType<typeof newUserData>;
/**
 * The metrics get this through a callback, so a test can change it while they run; it then calls
 * settingsSaved to tell them.
 */
let channel: string;
const running: ViewerMetrics[] = [];
const onJoined = vi.fn();

beforeEach(() => {
  home = newUserData();
  channel = '';
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(async () => {
  // splice empties the list as it hands it over, so the next test doesn't stop these again. The
  // folder may only go once all have stopped.
  await Promise.all(running.splice(0).map(one => one.stop()));
  vi.useRealTimers();
  home.remove();
});

/** The app as it starts, once it knows everybody. */
async function start() {
  const metrics = createViewerMetrics({
    keeper: keeperIn(home.userData),
    names: () => ({ own: ['streamer', 'youtube:Ann'], samples: ['PixelMarmot'] }),
    channel: () => channel,
    onJoined,
  });
  running.push(metrics);
  await metrics.ready;
  const send = (message: ShownMessage) => metrics.record(metrics.toRow(normalize(message)));
  return { ...metrics, send };
}
const NO_STREAMS = { deleted: () => [], streamSpans: () => [] };
const folder = () => join(home.userData, 'metrics');
/**
 * Each line has to be whole JSON: half a line, or an empty log, makes this throw.
 */
const logged = () =>
  readdirSync(folder())
    .filter(name => name.startsWith('events-'))
    .flatMap(name => readFileSync(join(folder(), name), 'utf8').trim().split('\n'))
    .map(text => JSON.parse(text));

it('counts what each viewer did, whatever their platform calls it', async () => {
  const { send, getUser, flush } = await start();
  send(line({ user: 'Ann', userId: '7' }));
  // The whole length counts, 5 + 600 = 605, though the log keeps only the first 500 characters and
  // notes the 600 in len.
  send(line({ user: 'Ann Two', userId: '7', text: 'x'.repeat(600) }));
  // On Twitch this is one gift of 50 subscriptions, so it goes into giftSubs and giftSubsTotal,
  // while gifts stays 0.
  send(event('gift', { user: 'Bob', value: '50x', giftCount: 50 }));
  // Cleo received this one. The giver's event counts it, so her subs stay 0.
  send(event('sub', { user: 'Cleo', value: 'T1', isGift: true }));
  // Kept in US dollars: 5.50 EUR become 5.94, a rate of 1.08.
  send(event('kofi_tip', { platform: 'kofi', user: 'Dan', value: '5.50 EUR', text: 'for Berta' }));
  // 10 diamonds sent 3 times make 30 coins, but one gift.
  send(event('gift', { platform: 'tiktok', user: 'Eve', userId: '9', diamondCount: 10, repeatCount: 3 }));
  // Without an id this time: the name alone has to lead to the record with id 9.
  send(line({ platform: 'tiktok', user: 'Eve' }));
  // A name that a plain object would take for its prototype has to work as a key like others.
  send(line({ platform: 'tiktok', user: '__proto__' }));

  expect(getUser('twitch', '7')).toMatchObject({ user: 'Ann Two', chats: 2, textChars: 605 });
  // Names are found in any case, and lead to the very same object as the id, not to a copy.
  expect(getUser('twitch', 'ANN TWO')).toBe(getUser('twitch', '7'));
  expect(getUser('twitch', 'Bob')).toMatchObject({ giftSubs: 1, giftSubsTotal: 50, gifts: 0 });
  expect(getUser('twitch', 'Cleo')).toMatchObject({ subs: 0 });
  expect(getUser('kofi', 'Dan')).toMatchObject({ tips: 1, tipsTotal: 5.94, chats: 0, textChars: 0 });
  expect(getUser('tiktok', '9')).toMatchObject({ chats: 1, gifts: 1, coinsTotal: 30 });
  expect(getUser('tiktok', '__proto__')).toMatchObject({ chats: 1 });
  await flush();
  expect(logged()[1]).toMatchObject({ k: 'twitch:7', t: 'chat', len: 600, text: 'x'.repeat(500) });
  expect(logged()[4]).toMatchObject({ k: 'kofi:dan', t: 'tip', text: 'for Berta' });
});

it('takes nobody for a viewer who isn’t one', async () => {
  // Old versions logged their own tests.
  await mkdir(folder(), { recursive: true });
  // Neither has an id, so the name decides: one starts with "test", the other is among the samples
  // in small letters.
  const old = ['tester', 'pixelmarmot'].map(u => ({ at: 1, k: `twitch:${u}`, p: 'twitch', u, t: 'chat' }));
  writeFileSync(
    join(folder(), 'events-1970-01.jsonl'),
    `${old.map(row => JSON.stringify(row)).join('\n')}\n`,
  );
  const { send, flush, allUsers, people } = await start();
  for (const user of ['anon', 'Anonymous']) send(line({ user }));
  expect(allUsers().size).toBe(0);
  for (const user of ['Nightbot', 'STREAMER', 'Ann']) send(line({ user }));
  send(line({ platform: 'youtube', user: 'Ann' }));
  // Tips and Kick's follows bear names alone, and today's tests never come here.
  send(line({ user: 'Testarossa', userId: '5' }));
  send(event('tip', { platform: 'kofi', user: 'Tester', value: '$5' }));
  const { isViewer } = people();
  // The streamer is called Ann on YouTube alone.
  expect([...allUsers()].filter(([, viewer]) => isViewer(viewer)).map(([key]) => key)).toEqual([
    'twitch:ann',
    'twitch:5',
    'kofi:tester',
  ]);
  // Ten rows: 2 old ones, 2 without a name, 3 on Twitch, Ann on YouTube, Testarossa and the tip.
  await flush();
  // What they do counts for the stream all the same.
  expect(logged()).toHaveLength(10);
  // After a restart the name alone, without an id, must not turn this tip into an old test.
  expect((await start()).getUser('kofi', 'Tester')).toMatchObject({ tips: 1 });
});

it.each([
  ['was killed', () => {}],
  [
    'was killed, and its totals are damaged',
    () => writeFileSync(join(folder(), 'aggregate.json'), '{"users'),
  ],
])('knows every regular after the app %s', async (_, damage) => {
  await mkdir(folder(), { recursive: true });
  // Half a line, as a crash leaves it.
  const old = { at: Date.UTC(2020, 0, 5), k: 'kick:old', p: 'kick', u: 'Old', t: 'chat' };
  writeFileSync(join(folder(), 'events-2020-01.jsonl'), `${JSON.stringify(old)}\n{"at":15`);
  const first = await start();
  first.send(line({ user: 'Ann' }));
  await first.flush();
  // These two come after the totals were saved, so the next start has to add them from the log,
  // without counting Ann's first line again: 1 + 1 for her, 1 for Bob.
  first.send(line({ user: 'Ann' }));
  first.send(line({ user: 'Bob' }));
  await first.written();
  // In the second case the totals can't be parsed any more, and all numbers have to come from the
  // logs.
  damage();

  // The first one was not stopped, as a killed app has no time to save; afterEach stops it later.
  const { getUser, isNewcomer } = await start();
  expect(getUser('twitch', 'Ann')).toMatchObject({ chats: 2 });
  expect(getUser('twitch', 'Bob')).toMatchObject({ chats: 1 });
  // Asked for Kick: Ann wrote on Twitch alone and is new here, while Old is known from the log of
  // 2020, in spite of the broken line after his.
  expect(['Ann', 'Old', 'New'].map(name => isNewcomer('kick', name))).toEqual([true, false, true]);
});

it('saves what it has counted from the logs, also on an evening without chat', async () => {
  await mkdir(folder(), { recursive: true });
  const old = { at: Date.UTC(2020, 0, 5), k: 'kick:old', p: 'kick', u: 'Old', t: 'chat' };
  writeFileSync(join(folder(), 'events-2020-01.jsonl'), `${JSON.stringify(old)}\n`);
  // Nothing is sent after this, so only the old log can give a reason to save.
  await start();
  await saveAll();
  expect(JSON.parse(readFileSync(join(folder(), 'aggregate.json'), 'utf8')).users).toHaveProperty('kick:old');
});

it('tells who wrote for the first time ever, also who had only watched before, and after a restart', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 0, 5) });
  // A second from now: what happens before the clock is moved there lies outside the time asked
  // for below.
  const from = Date.now() + 1000;
  const first = await start();
  // Being seen is not writing: these joins set firstSeen and leave firstChat at 0.
  for (const user of ['Ann', 'Old', 'Regular']) first.send(event('join', { user, userId: user }));
  first.send(line({ user: 'Old', userId: 'Old' }));
  vi.setSystemTime(from);
  for (const user of ['Ann', 'Old', 'Bob', 'Nightbot']) first.send(line({ user, userId: user }));
  // Has points from another PC of the streamer.
  first.send(line({ user: 'Regular', userId: 'Regular', firstTimeChatter: false }));
  // Now without the flag. The earliest first chat stays, so this row can't make Regular new again.
  first.send(line({ user: 'Regular', userId: 'Regular' }));
  const newcomers = ({ newcomersOf }: ViewerMetrics) =>
    [...newcomersOf(from, from + 1000).values()].map(({ user }) => user);
  // Old wrote a second too early, Regular was known before, and Nightbot is a bot.
  expect(newcomers(first)).toEqual(['Ann', 'Bob']);
  await first.flush();
  expect(newcomers(await start())).toEqual(['Ann', 'Bob']);

  // An older version knew when somebody was first seen, and no more: the logs tell, as far as they are there.
  const path = join(folder(), 'aggregate.json');
  // The comma goes with each field, so that the rest stays valid JSON.
  const old = readFileSync(path, 'utf8').replaceAll(/"firstChat":\d+,|"(?:version|content)":\d,/g, '');
  writeFileSync(path, old);
  expect(newcomers(await start())).toEqual(['Ann', 'Bob']);
  // Written once more, since the start above may have saved totals that it had completed.
  writeFileSync(path, old);
  for (const name of readdirSync(folder())) if (name.startsWith('events-')) rmSync(join(folder(), name));
  // Without logs, firstChat falls back to firstSeen. Ann joined a second before the time asked for
  // and drops out; Bob was first seen when he wrote.
  expect(newcomers(await start())).toEqual(['Bob']);
});

// Each case names the users to leave out and the fields to cut from today's file. A user set to
// undefined disappears, as JSON.stringify skips such members.
it.each([
  // The first version of the totals kept nothing of who is named like a test.
  ['first', { 'twitch:5': undefined }, /"(?:firstChat|lastChat|superchatsTotal|version|content)":[\d.]+,/g],
  // It reads today's too, and counts people again in those of any other number.
  ['second', {}, /"(?:lastChat|superchatsTotal|content)":[\d.]+,/g],
])('completes the totals of the %s version from the logs, once', async (_, missing, added) => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 0, 5) });
  const HOUR = 3_600_000;
  const first = await start();
  const [ann, test] = [
    { platform: 'youtube', user: 'Ann', userId: '7' },
    { user: 'Testarossa', userId: '5' },
  ] as const;
  const paid = event('superchat', { ...ann, value: '$50.00', amountMicros: 50_000_000, currency: 'USD' });
  const messages = [line(ann), line(ann), paid, line(test), event('join', ann)];
  // One hour between messages, so that each time tells which of them set it.
  const times = messages.map(message => {
    vi.setSystemTime(Date.now() + HOUR);
    first.send(message);
    return Date.now();
  });
  const stats = ({ getUser }: ViewerMetrics) => [getUser('youtube', '7'), getUser('twitch', '5')];
  // Copied, because getUser hands out the record itself, which may still change.
  const known = structuredClone(stats(first));
  // The superchat is the third message and the join the fifth: they move lastSeen, but lastChat
  // stays with the second line.
  expect(known).toMatchObject([
    { chats: 2, firstChat: times[0], lastChat: times[1], lastSeen: times[4], superchatsTotal: 50 },
    { chats: 1, lastChat: times[3] },
  ]);
  await first.flush();

  const path = join(folder(), 'aggregate.json');
  const { users, ...about } = JSON.parse(readFileSync(path, 'utf8').replaceAll(added, ''));
  // Cut out for the first version; for the second it stays at 2, which today's totals write there
  // too, with their own number in content.
  expect([undefined, 2]).toContain(about.version);
  writeFileSync(path, JSON.stringify({ ...about, users: { ...users, ...missing } }));
  // The first start fills the gaps and saves. The second would show doubled numbers if it took the
  // same totals for incomplete again.
  for (let starts = 0; starts < 2; starts++) {
    const again = await start();
    expect(stats(again)).toEqual(known);
    await again.flush();
  }
});

it('takes for a regular who wrote before, and for back who wrote on another stream', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 0, 5) });
  const HOUR = 3_600_000;
  const metrics = await start();
  function write(...users: string[]) {
    for (const user of users) metrics.send(line({ user }));
  }
  function watch(...users: string[]) {
    for (const user of users) metrics.send(event('join', { user }));
  }
  const since = Date.now();
  write('Regular');
  watch('Watcher');
  vi.setSystemTime(since + 24 * HOUR);
  // A day after Regular's first line, so that he counts as known when the range begins.
  const from = Date.now();
  // A stream of 20 hours, and one on the next day.
  write('Regular', 'Watcher', 'Faithful', 'Once');
  // Still within the 20 hours, so Once has written twice on one and the same stream.
  vi.setSystemTime(from + 19 * HOUR);
  write('Once', 'Guest');
  vi.setSystemTime(from + 40 * HOUR);
  // Nobody can have come back since.
  write('Faithful', 'Latest');
  watch('Once', 'Guest');
  await metrics.written();
  // Ends before the lines at 40 hours, which therefore belong to a later stream.
  const spans = [{ startedAt: from, endedAt: from + 20 * HOUR, chats: 9, isLive: undefined }];
  const streams = { deleted: () => [], streamSpans: () => spans };
  // Whatever query is asked for, overview runs here directly with the filter and limit it is
  // given.
  const ask = (async (_, filter, limit) => overview(filter as never, limit as never, 'UTC')) as Ask;
  const range = { from, to: Date.now(), exclude: [], channel: '' };
  const { people, knownSince } = await createViewerAnswers({ metrics, streams, ask, t }).overview(range);
  // Only Regular wrote before. New are Watcher, who had merely watched, Faithful, Once, Guest and
  // Latest. Latest had no later stream to return to, which leaves 4, and of these only Faithful
  // wrote again: the joins of Once and Guest don't count.
  expect(people).toMatchObject({ regulars: 1, newcomers: 5, couldComeBack: 4, cameBack: 1 });
  expect(knownSince).toBe(since);
});

it('lists whoever gave by what that was worth, whatever the platform, and nobody else', async () => {
  const { send, allUsers, people } = await start();
  for (const message of [
    ...[line({ user: 'Talker' }), event('cheer', { user: 'Cheerer', value: '300' })],
    event('gift', { user: 'Tom', value: '5x' }),
    event('gift', { platform: 'tiktok', streamChannel: 'Me', user: 'Rosa', coins: 1000 }),
    event('tip', { platform: 'kofi', user: 'Dan', value: '$20.00' }),
    event('gift_sub', { platform: 'youtube', user: 'Mia', value: '10x' }),
  ]) {
    send(message);
  }
  const among = { viewers: allUsers().values(), isViewer: people().isViewer, channel: 'me', limit: 9 };
  const rows = listViewers('coins', among);
  // In US dollars: Dan 20, Tom 5 × 2.50 = 12.50, Rosa 1000 × 0.005 = 5, Cheerer 300 × 0.01 = 3.
  // YouTube has no rate, so Mia's gifts are worth 0, yet she gave and is listed; Talker isn't.
  expect(rows.map(({ user }) => user)).toEqual(['Dan', 'Tom', 'Rosa', 'Cheerer', 'Mia']);
  expect(rows).toMatchObject([{ tips: 20 }, { subs: 5 }, { coins: 1000 }, { bits: 300 }, { subs: 10 }]);
});

it('knows again whom older versions took for tests', async () => {
  const first = await start();
  const cheer = event('cheer', { user: 'Testarossa', userId: '5', value: '5000' });
  for (const message of [cheer, line({ user: 'Ann', userId: '7' })]) first.send(message);
  await first.flush();
  const path = join(folder(), 'aggregate.json');
  const { flushedAt, users } = JSON.parse(readFileSync(path, 'utf8'));
  // No version number, and Testarossa is missing. Her cheer has to come back from the log, while
  // Ann, who is in both the totals and the log, must still have 1 chat.
  writeFileSync(path, JSON.stringify({ flushedAt, users: { 'twitch:7': users['twitch:7'] } }));

  for (let starts = 0; starts < 2; starts++) {
    const { getUser, flush } = await start();
    expect(getUser('twitch', 'Testarossa')).toMatchObject({ bitsTotal: 5000 });
    expect(getUser('twitch', 'Ann')).toMatchObject({ chats: 1 });
    await flush();
  }
});

it('greets nobody as new before it knows everybody', async () => {
  // Not made by start(), which waits for ready and would miss the moment this is about.
  const metrics = createViewerMetrics({
    keeper: keeperIn(home.userData),
    names: () => ({ own: [], samples: [] }),
    channel: () => '',
    onJoined,
  });
  running.push(metrics);
  // Not found yet doesn't mean new, so the answer is no until the saved viewers are there.
  expect(metrics.isNewcomer('twitch', 'Ann')).toBe(false);
  await metrics.ready;
  expect(metrics.isNewcomer('twitch', 'Ann')).toBe(true);
});

it('writes each row once, also those that come while it saves', async () => {
  const { send, flush } = await start();
  // A snapshot writes 200 viewers at a time, so 1000 of them make five blocks, with room for rows
  // to come in between.
  for (let index = 0; index < 1000; index++) send(line({ user: `v${index}` }));
  const saving = flush();
  // Keeps sending while the save runs. How often it fires can't be foreseen, so the log is asked
  // for the number below.
  const timer = setInterval(() => send(line({ user: 'v999' })));
  await saving;
  clearInterval(timer);
  // The last rows may have come too late for the save, so the log has to be complete before it is
  // read.
  await running[0]!.written();
  const sent = logged().filter(({ u }) => u === 'v999').length;

  const again = await start();
  // Fewer would mean a row lost between totals and log, more that one was counted from both.
  expect(again.getUser('twitch', 'v999')?.chats).toBe(sent);
  expect(again.allUsers().size).toBe(1000);
});

it('counts another channel anew, and has lost nothing when it is cleared', async () => {
  const { send, getUser, settingsSaved, rebuild } = await start();
  send(line({ platform: 'tiktok', user: 'Ann', streamChannel: 'Friend' }));
  send(line({ user: 'Bob' }));
  channel = 'me';
  settingsSaved();
  send(line({ user: 'Bob' }));
  // Counting anew drops Ann, who wrote on Friend's channel. Bob's first line was sent before a
  // channel was set, and is still counted under the new one.
  await rebuild();
  expect([getUser('tiktok', 'Ann'), getUser('twitch', 'Bob')]).toMatchObject([
    null,
    { chats: 2, chatsByChannel: { me: 2 } },
  ]);
  channel = '';
  settingsSaved();
  // Nobody waits for the new count that settingsSaved sets off, hence the polling. Ann comes back
  // because her row never left the log.
  await expect.poll(() => getUser('tiktok', 'Ann')).toMatchObject({ chatsByChannel: { friend: 1 } });
});

it('joins who wrote under a name with the id that came later', async () => {
  const { send, mergeDuplicates, getUser, allUsers, isNewcomer } = await start();
  const bo = { platform: 'tiktok', user: 'Bo' } as const;
  // As older versions have kept it.
  send(line(bo));
  // The id is unknown, but the name has written before, so he isn't greeted as new.
  expect(isNewcomer('tiktok', '8', 'Bo')).toBe(false);
  // The first row with an id moves the record from the name's key to the id's.
  send(line({ ...bo, platformUserId: '8' }));
  send(event('gift', { ...bo, userId: '8', coins: 5 }));
  send(line({ ...bo, platformUserId: '8' }));
  expect([...allUsers().keys()]).toEqual(['tiktok:8']);
  // One chat under the name and two with the id. The old name still leads to the joined record.
  expect(getUser('tiktok', 'bo')).toMatchObject({ userId: '8', chats: 3, coinsTotal: 5 });
  expect(onJoined).toHaveBeenCalledWith('tiktok:bo', 'tiktok:8');

  // Somebody known by an id takes a name that was there before.
  send(line({ platform: 'tiktok', user: 'Ann' }));
  // Id 7 writes as Bea first, so when it turns up as Ann there are two records, and both stay
  // until mergeDuplicates.
  for (const user of ['Bea', 'Ann']) send(line({ platform: 'tiktok', user, platformUserId: '7' }));
  // Before it there are tiktok:8, tiktok:ann and tiktok:7. Ann's one chat then joins the two of id
  // 7, which makes 3.
  expect(await mergeDuplicates()).toEqual({ merged: 1, usersBefore: 3, usersAfter: 2 });
  expect(getUser('tiktok', 'ann')).toMatchObject({ userId: '7', chats: 3 });
});

it('shows nobody the words of another one with the same name', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const metrics = await start();
  function write(text: string, more: object = {}) {
    metrics.send(line({ platform: 'youtube', user: 'Anna', text, ...more }));
    // Each message gets a millisecond of its own, so that their order is certain.
    vi.setSystemTime(Date.now() + 1);
  }
  // Older versions kept her by name alone.
  write('old');
  // The first id to come with this name takes over what was kept under it; the second one below
  // starts from nothing.
  write('mine', { youtubeChannelId: 'UC1' });
  write('hers', { youtubeChannelId: 'UC2' });
  await metrics.written();
  const ask = (async (_, question) => userHistory(question as never)) as Ask;
  const answers = createViewerAnswers({ metrics, streams: NO_STREAMS, ask, t });
  const said = async (viewer: string) => {
    const range = { from: 0, to: Date.now(), channel: '', limit: 9, offset: 0 };
    const { messages } = await answers.userHistory({ ...range, platform: 'youtube', viewer });
    return messages.map(({ text }) => text);
  };
  // Newest first. The line without an id belongs to UC1 alone.
  expect(await said('UC1')).toEqual(['mine', 'old']);
  expect(await said('UC2')).toEqual(['hers']);
  expect(metrics.getUser('youtube', 'UC2')).toMatchObject({ chats: 1 });
  // A note under that name could be on either.
  expect(metrics.identify('youtube', 'UC2')).toEqual({ id: 'UC2', name: '' });
});

// The saved name, the connected ones, and what comes out. Case and a leading @ don't matter, and
// undefined is passed over. One connected name that differs is enough for an empty result, which
// means that no channel is singled out.
it.each([
  ['Anna', [], 'anna'],
  ['@anna', ['Anna', undefined], 'anna'],
  // She is called otherwise on TikTok, whose viewers are hers all the same.
  ['anna', ['anna.tt', 'anna'], ''],
  ['', ['anna.tt'], ''],
])('of "%s" with %j connected, %j alone counts', (saved, connected, channel) => {
  expect(ownChannel(saved, connected)).toBe(channel);
});

it('shows all up to now, also what was logged ahead of a clock that was put back', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const metrics = await start();
  metrics.send(line({ user: 'Bob' }));
  // Three minutes back, so Bob's row now lies in the future.
  vi.setSystemTime(Date.now() - 180_000);
  metrics.send(line({ user: 'Eve' }));
  await metrics.written();
  const ask = (async (_, filter) => platformBreakdown(filter as never)) as Ask;
  // Ends at the clock's present time, before Bob's row, and still both chats have to be in the
  // answer.
  const range = { from: 0, to: Date.now(), exclude: [], channel: '' };
  const shown = await createViewerAnswers({ metrics, streams: NO_STREAMS, ask, t }).platformBreakdown(range);
  expect(shown).toMatchObject([{ platform: 'twitch', chats: 2 }]);
});
