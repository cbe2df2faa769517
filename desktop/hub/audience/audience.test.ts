/*
 * Feeds normalized events and chat lines to the audience tables and checks the frames they
 * broadcast. Changes are gathered, so most tests wait 200 ms before they look at the newest frame.
 * A heartbeat every 15 seconds sends the tables even when nothing happens, which is how aged rows
 * disappear. The `stream` flags decide whether tests are let in and whether support is still noted
 * for a stream to come.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TiktokStats } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import { event, line } from '../../../test/hub.ts';
import { normalize } from '../../platforms/index.ts';
import { createAudience } from './index.ts';

const MINUTE = 60_000;
const wait = (ms: number) => vi.advanceTimersByTime(ms);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function setUp() {
  const frames: { type: string; stats: TiktokStats }[] = [];
  const broadcast = ((type, fields) => void frames.push({ type, ...fields } as never)) as Broadcast;
  // The audience asks through functions, so a test can change these flags midway.
  const stream = { isOnAir: false, isCounted: false };
  const audience = createAudience({
    broadcast,
    likesTtlMs: 30 * MINUTE,
    isOnAir: () => stream.isOnAir,
    isCounted: () => stream.isCounted,
  });
  audience.start();
  const feed = (type: string, fields = {}) =>
    audience.count(normalize(event(type, { platform: 'tiktok', ...fields })));
  const count = (type: string) => frames.filter(frame => frame.type === type).length;
  // Takes the last frame of whatever type, so it suits only tests that send no Kick or Twitch
  // stats.
  return { audience, feed, count, frames, stream, latest: () => frames.at(-1)!.stats };
}

it('sends many likes as one frame, and lets silent viewers age without news', () => {
  const { audience, feed, frames, latest } = setUp();
  // The first like has no value and counts as 1, the other 49 count 2 each: 99.
  for (let likes = 0; likes < 50; likes++) feed('like', { user: 'Ann', value: likes ? 2 : undefined });
  feed('like', { user: 'Bob', avatarUrl: 'b.png' });
  wait(200);
  expect(frames).toHaveLength(1);
  expect(latest().top).toMatchObject([
    { user: 'Ann', count: 99 },
    { user: 'Bob', count: 1, avatarUrl: 'b.png' },
  ]);
  // No event comes in, so these frames are the heartbeat's. The viewers are gone after three
  // minutes, while likes last for 30.
  wait(3 * MINUTE + 15_000);
  expect([latest().viewers, latest().top.length]).toEqual([[], 2]);
  wait(27 * MINUTE);
  expect(latest().top).toEqual([]);
  audience.stop();
});

it('lists each newcomer once, newest first', () => {
  const { audience, feed, latest } = setUp();
  // `badges` is text here on purpose; it must arrive as an empty list.
  for (let index = 0; index < 30; index++) feed('join', { user: `v${index}`, badges: 'none' });
  feed('join', { user: 'v28' });
  wait(200);
  const others = Array.from({ length: 10 }, (_, index) => `v${27 - index}`);
  // The list holds 12. Joining again moves v28 to the front instead of listing it twice.
  expect(latest().recentJoins.map(({ user }) => user)).toEqual(['v28', 'v29', ...others]);
  expect(latest().recentJoins[1]?.badges).toEqual([]);
  audience.stop();
});

it('weighs gifts of every platform on one board', () => {
  const { audience, feed, latest } = setUp();
  // `coins` is already the total of the five, so Ann has 5. Bob's `diamondCount` is for one gift,
  // so two make 6.
  feed('gift', { user: 'Ann', coins: 5, repeatCount: 5 });
  feed('gift', { user: 'Bob', diamondCount: 3, repeatCount: 2 });
  // The same name on another platform gets a row of its own.
  feed('gift', { user: 'Ann', platform: 'twitch', quantity: 10 });
  feed('superchat', { user: 'Sue', platform: 'youtube', amountMicros: 4_990_000 });
  // Amounts are in millionths: 50,000 dong, about two dollars. Values are rounded dollars, so 4.99
  // above ranks as 5.
  feed('superchat', { user: 'Vi', platform: 'youtube', amountMicros: 50_000_000_000, currency: 'VND' });
  // 20 cents would round to 0 and is raised to 1.
  feed('superchat', { user: 'Tim', platform: 'youtube', amountMicros: 200_000 });
  // Gifts of this platform have no place on the board, so Zed is missing below.
  feed('gift', { user: 'Zed', platform: 'rumble' });
  wait(200);
  expect(latest().topGifts.map(({ user, platform, value, count }) => [user, platform, value, count])).toEqual(
    [
      ['Ann', 'twitch', 10, 10],
      ['Bob', 'tiktok', 6, 2],
      ['Ann', 'tiktok', 5, 5],
      ['Sue', 'youtube', 5, 1],
      ['Vi', 'youtube', 2, 1],
      ['Tim', 'youtube', 1, 1],
    ],
  );
  const { topTiktokGifters } = audience.supporters;
  // Asking for 0 rows still gives one. Of Bob's 6 and Ann's 5, only Bob's reaches 6.
  expect([topTiktokGifters(0, -5).length, topTiktokGifters(3, 6).length]).toEqual([1, 1]);
  audience.supporters.reset();
  // No wait is needed here: a reset sends its frame at once.
  expect(latest()).toMatchObject({ top: [], topGifts: [], viewers: [], recentJoins: [] });
  audience.stop();
});

it('keeps whoever gave until the next stream, which begins with its own', () => {
  const { audience, feed, stream, latest } = setUp();
  const board = () => latest().topGifts.map(({ user, value }) => [user, value]);
  stream.isCounted = true;
  feed('gift', { user: 'Ann', coins: 34_999 });
  feed('like', { user: 'Bob', value: 15, totalLikeCount: 800 });
  feed('join', { user: 'Bob' });
  // Three hours outlast the 30 minutes of the likes, so Bob drops out of `top`, while Ann's gift
  // stays.
  wait(3 * 60 * MINUTE);
  feed('gift', { user: 'Cid', coins: 53 });
  feed('like', { user: 'Cid', value: 5, totalLikeCount: 6400 });
  for (let join = 0; join < 30; join++) feed('join', { user: `v${join}` });
  wait(200);
  expect(board()).toEqual([
    ['Ann', 34_999],
    ['Cid', 53],
  ]);
  // Bob's join and the 30 others make 31. The like total is the one the platform last reported,
  // not a sum.
  expect(latest()).toMatchObject({ top: [{ user: 'Cid' }], totalLikes: 6400, totalJoins: 31 });

  stream.isCounted = false;
  // Given between streams and before `startedAt`, so it must not carry over to the next one.
  feed('gift', { user: 'Ann', coins: 7 });
  wait(60 * MINUTE);
  const startedAt = Date.now();
  feed('gift', { user: 'Ann', coins: 5 });
  feed('like', { user: 'Ann', value: 3, totalLikeCount: 3 });
  wait(MINUTE);
  // The start is learned a minute late. The tables are emptied, then what came since `startedAt`
  // is added again: the gift of 5 and the three likes, but not the 7 from before.
  audience.beginStream(startedAt);
  wait(200);
  expect(board()).toEqual([['Ann', 5]]);
  expect(latest()).toMatchObject({ top: [{ user: 'Ann', count: 3 }], totalLikes: 3, totalJoins: 0 });
  audience.stop();
});

it('holds no test once viewers have the stream', () => {
  const { audience, feed, stream, latest } = setUp();
  const test = { user: 'skateowl', coins: 500, simulated: true };
  const people = () => [latest().topGifts, latest().top, latest().recentJoins].map(rows => rows.length);
  for (const type of ['gift', 'like', 'join']) feed(type, test);
  feed('gift', { user: 'Ann', coins: 5 });
  wait(200);
  expect(people()).toEqual([2, 1, 1]);
  stream.isOnAir = true;
  // Going on air sends nothing by itself; the next heartbeat drops the tests. Ann's real gift
  // stays.
  wait(15_000);
  expect(people()).toEqual([1, 0, 0]);
  // On air, tests are turned away before they reach a table, so only Bob's join is new.
  for (const type of ['gift', 'like', 'join']) feed(type, test);
  feed('join', { user: 'Bob' });
  wait(200);
  expect(people()).toEqual([1, 0, 1]);
  audience.stop();
});

it('sends a list of thousands less often than a short one', () => {
  const { feed, count, audience } = setUp();
  for (let likes = 0; likes < 10_000; likes++) feed('like', { user: `v${likes}` });
  // Lets the frames of the big batch go out first, so that they don't count below.
  wait(200);
  const before = count('tiktokStats');
  for (let second = 0; second < 10; second++) {
    feed('like', { user: 'Ann' });
    wait(1000);
  }
  // Ten likes a second apart make only five frames, one every two seconds.
  expect(count('tiktokStats') - before).toBe(5);
  audience.stop();
});

it('shows a Kick chatter at once, and a busy chat five times a second', () => {
  const { audience, count } = setUp();
  for (let lines = 0; lines < 100; lines++) {
    audience.count(normalize(line({ platform: 'kick', user: `v${lines}` })));
  }
  // The first line is sent without delay; the other 99 share the frame that follows.
  expect(count('kickStats')).toBe(1);
  wait(200);
  expect(count('kickStats')).toBe(2);
  audience.count(normalize(line({ platform: 'kick', user: 'Streamer', role: 'broadcaster' })));
  wait(200);
  // The streamer's own line adds nobody to the 100.
  expect(audience.kick().chattersTotal).toBe(100);
  wait(4 * MINUTE);
  // The chatters have aged out by now. The poll's numbers go out with a newly read list, not with
  // the 100 of the last frame.
  audience.setKick({ live: true, viewerCount: 5 });
  expect(audience.kick()).toMatchObject({ chattersTotal: 0, live: true, viewerCount: 5 });
  audience.stop();
});
