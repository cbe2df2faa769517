/*
 * Tests the parts of the stream pages that work without a browser: matching videos to streams,
 * searching, the usual pace, the recap, the query for a stream, and the bands of silence. Two
 * builders make streams and videos at fixed times, so that overlaps and medians can be worked out
 * by hand.
 */
import { expect, test } from 'vitest';
import type { StreamListRow } from '#shared/contract/streamAnalytics.ts';
import { HOUR } from '../formats.ts';
import { streamQuery } from '../stream.ts';
import { usualPaceAmong } from '../usualPace.ts';
import { gapsOf } from './moments/gaps.ts';
import { recapText } from './recap.ts';
import { findRows, streamRows } from './rows.ts';

const START = Date.UTC(2026, 3, 6, 18);

/** Each began a day after the one before. */
const stream = (id: number, more: Partial<StreamListRow> = {}) => {
  // Streams last an hour unless told otherwise, so their chats are also their chats per hour.
  const startedAt = START + id * 24 * HOUR;
  return {
    id,
    startedAt,
    endedAt: startedAt + HOUR,
    title: `Stream ${id}`,
    platform: 'twitch',
    game: '',
    chats: 0,
    uniqueChatters: 0,
    firstTimeChatters: 0,
    chatsByPlatform: {},
    tiny: false,
    ...more,
  } as StreamListRow;
};
const video = (id: string, startedAt: number, hours: number, viewCount = 0) => ({
  id,
  title: `Video ${id}`,
  createdAt: new Date(startedAt).toISOString(),
  publishedAt: null,
  durationSec: hours * 3600,
  viewCount,
  thumbnailUrl: '',
  url: `https://example.com/${id}`,
});

test('a video belongs to the stream that it shares most with, and stands alone without one', () => {
  // The early stream starts 3 hours before the late one, and its end is set below to one minute
  // before the late one begins.
  const [late, early] = [stream(2), stream(1, { startedAt: stream(2).startedAt - 3 * HOUR })];
  // Runs from 30 minutes before the late stream to 42 minutes into it. It shares 29 minutes with
  // the early one and 42 with the late one, so the late one gets it.
  const both = video('both', early.startedAt + 2.5 * HOUR, 1.2, 7);
  const rows = streamRows(
    [late, { ...early, endedAt: late.startedAt - 60_000 }],
    [both, video('alone', START, 1, 9)],
    [],
  );
  expect(rows.map(({ key, video: found }) => [key, found?.id])).toEqual([
    ['2', 'both'],
    ['1', undefined],
    ['vod-alone', 'alone'],
  ]);
  // Its 7 views come after the 9 of the other video.
  expect(rows[0]!.video!.rank).toEqual({ place: 2, of: 2 });
  // A deleted stream doesn't come back by its video.
  const { startedAt, endedAt } = stream(0);
  // The deleted span covers the video that stands alone, which shares no time with a listed
  // stream, so it is dropped. The other video is untouched.
  const left = streamRows([late], [both, video('alone', START, 1, 9)], [], [], [{ startedAt, endedAt }]);
  expect(left.map(({ key }) => key)).toEqual(['2']);
  // Spaces around the query and the case of its letters don't matter.
  expect(findRows(rows, ' video ALONE ', 'date').map(({ key }) => key)).toEqual(['vod-alone']);
});

test('the usual pace is the median of the last five real streams before', () => {
  // In order of id from 1 to 7, then reversed to have the newest first.
  const paces = [900, 300, 10, 20, 400, 100, 200];
  const streams = paces.map((chats, index) => stream(index + 1, { chats })).reverse();
  // Too short, a try, and the running one.
  const others = [
    stream(8, { chats: 999, endedAt: stream(8).startedAt + HOUR / 7 }),
    stream(9, { chats: 999, tiny: true }),
    stream(10, { chats: 999, isLive: true, endedAt: 0 }),
  ];
  const all = [...others.reverse(), ...streams];
  // The five before are 200, 100, 400, 20 and 10, with 100 in the middle. The three others have
  // 999 chats and would shift it if they counted.
  expect(usualPaceAmong(all, stream(11))).toMatchObject({ count: 5, perHour: { chats: 100 } });
  // Only 300 and 900 came before, and the median of two is their mean.
  expect(usualPaceAmong(all, stream(3))!.perHour.chats).toBe(600);
  // One earlier stream is not enough for a pace.
  expect(usualPaceAmong(all, stream(2))).toBeNull();
});

test.each([
  [
    { chats: 120, chatsByPlatform: { kick: 36, twitch: 84 }, firstTimeChatters: 1 },
    'Busier than usual: 120 chats, where a stream this long usually gets 100. Twitch brought most of the chat (70%). 1 person chatted for the first time.',
  ],
  [
    { chats: 90, chatsByPlatform: { tiktok: 45, twitch: 45 } },
    'A usual night: 90 chats, close to the 100 a stream this long usually gets. Chat came from 2 platforms, led by TikTok (50%).',
  ],
  [{}, 'Quieter than usual: 0 chats, where a stream this long usually gets 100.'],
])('a recap says how it went: %j', (more, text) => {
  // Two hours with 100 chats each make 100 the expected number for the hour of stream 3.
  const usual = usualPaceAmong([stream(2, { chats: 100 }), stream(1, { chats: 100 })], stream(3));
  expect(recapText(stream(3, more), usual)).toBe(text);
});

test('a joined stream goes by its span, since its id is that of a part', () => {
  expect(streamQuery(stream(4))).toEqual({ sessionId: '4' });
  // The id is still 4, but the query must cover both parts, so it carries the start and end as
  // text.
  const joined = stream(4, { synthetic: true, parts: [3, 4] });
  expect(streamQuery(joined)).toEqual({ from: String(joined.startedAt), to: String(joined.endedAt) });
});

test('silences are sorted by how long they were', () => {
  // 16 silences in buckets of 30 seconds; the last one begins at 330 seconds and is dead air.
  const gapBuckets = [12, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 1];
  const gaps = gapsOf({ gapBuckets, gapBucketsSec: 30 })!;
  expect(gaps).toMatchObject({ typical: { from: 0, to: 30 }, dead: 1, long: 1 });
  expect(gaps.bands.map(({ count }) => count)).toEqual([12, 3, 0, 1]);
  // At 60 seconds a bucket can't be split at 30, so the first band is empty and the 12 fall into
  // the second.
  expect(gapsOf({ gapBuckets, gapBucketsSec: 60 })!.bands[0]!.count).toBe(0);
});
