/*
 * Checks how streams, broadcasts and platform numbers become hours, buckets and rows, above all
 * where time zones and clock changes make days uneven. Tests that depend on a zone set
 * process.env.TZ before they read local dates, and the hooks around each test fix the current date
 * and put the zone back. The inputs hold just the fields that the tested functions read, which is
 * why they are cast.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlatformNumbers } from '../data.ts';
import type { Stream } from '../stream.ts';
import { liveSpans, streamedHours } from './hours.ts';
import { GROWTH_METRICS } from './metrics.ts';
import { bucketRows, type GrowthRow, growthRows } from './series.ts';

/**
 * Wide enough that no row or span is dropped for its time.
 */
const ALL = { from: 0, to: Number.MAX_SAFE_INTEGER };
const home = process.env.TZ;
beforeEach(() => {
  // Only Date is replaced; timers stay real. Months count from 0, so this is June 20.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 5, 20) });
});
afterEach(() => {
  vi.useRealTimers();
  process.env.TZ = home;
});

/**
 * Flattens the grid to weekday, hour and minutes, and leaves out the zeros, so that a case lists
 * just the hours that were streamed.
 */
const told = (week: readonly (readonly number[])[]) =>
  week.flatMap((hours, day) => hours.flatMap((minutes, hour) => (minutes ? [[day, hour, minutes]] : [])));

// Weekday 0 is Sunday. In the first case 06:30Z is 1:30 on the wall; after 30 minutes the clocks
// jump to 3:00, so hour 2 stays empty and the 120 minutes are still all there. Kolkata is half an
// hour off UTC, so its hours don't begin with those of UTC.
test.each([
  // Two hours, of which the clocks skip one.
  [
    'America/New_York',
    '2026-03-08T06:30Z',
    '2026-03-08T08:30Z',
    [
      [0, 1, 30],
      [0, 3, 60],
      [0, 4, 30],
    ],
  ],
  // The hour between one and two comes twice.
  [
    'America/New_York',
    '2026-11-01T05:30Z',
    '2026-11-01T07:10Z',
    [
      [0, 1, 90],
      [0, 2, 10],
    ],
  ],
  [
    'Asia/Kolkata',
    '2026-06-05T17:50Z',
    '2026-06-05T19:10Z',
    [
      [5, 23, 40],
      [6, 0, 40],
    ],
  ],
])('%s: the hours of a stream from %s on are those on the wall', (zone, from, to, expected) => {
  process.env.TZ = zone;
  expect(told(streamedHours([{ from: Date.parse(from), to: Date.parse(to) }], ALL))).toEqual(expected);
});

test('a broadcast that the app has seen too is counted once', () => {
  const start = Date.UTC(2026, 5, 5, 18);
  const video = (at: number) => ({ createdAt: new Date(at).toISOString(), durationSec: 3600 });
  // The first video starts a minute into the recorded stream and overlaps it, so it is dropped.
  // The second is a day older and stays, which makes two spans.
  const twitch = { pastStreams: [video(start + 60_000), video(start - 86_400_000)] };
  const seen = [{ startedAt: start, endedAt: start + 3_600_000 } as Stream];
  expect(liveSpans(seen, { twitch } as PlatformNumbers)).toHaveLength(2);
});

test('weeks begin on Monday, months are real ones, and an empty one keeps its place', () => {
  const row = (month: number, day: number, value: number): GrowthRow => {
    const ts = new Date(2026, month, day, 20).getTime();
    return { ts, value, title: '', date: '' };
  };
  // Newest first on purpose of the check: bucketRows must not depend on the order.
  const rows = [row(5, 17, 5), row(5, 3, 2), row(5, 1, 3)];
  const to = new Date(2026, 5, 18).getTime();
  // June 4 is a Thursday, so the first week goes back to Monday, June 1, and takes in the row of
  // that day too. Its values 3 and 2 average 2.5, which rounds to 3.
  const weeks = bucketRows(rows, { from: new Date(2026, 5, 4).getTime(), to }, 'week', true);
  expect(weeks.map(({ when, value }) => [when, value])).toEqual([
    ['Week of Jun 1', 3],
    ['Week of Jun 8', 0],
    ['Week of Jun 15', 5],
  ]);
  // A start of 0 means the month of the oldest row, here April, instead of 1970. Sums are kept to
  // one decimal, so 1.25 becomes 1.3.
  const months = bucketRows([row(3, 30, 1.25), row(5, 1, 1)], { from: 0, to }, 'month');
  expect(months.map(({ name, value }) => [name, value])).toEqual([
    ['Apr 2026', 1.3],
    ['May 2026', 0],
    ['Jun 2026', 1],
  ]);
});

test.each([
  ['America/Los_Angeles', 7],
  ['Europe/Berlin', 28],
  ['Asia/Tokyo', 7],
  // On the road, far from the PC.
  ['Asia/Tokyo', 7, 'Europe/Berlin'],
])(
  '%s: follower days from March %i on are those of the PC, also where nobody came',
  (zone, date, here = zone) => {
    // The history is written with midnights of the PC's zone, so this has to come before the dates
    // below are made.
    process.env.TZ = zone;
    // In between, the clocks of the first two change.
    const followerHistory = [0, 2].map(later => ({
      ts: new Date(2026, 2, date + later).getTime(),
      newFollowers: later + 3,
    }));
    // From here on the reader's zone counts. Midnight in Tokyo is still the afternoon before in
    // Berlin; the half day that followerRows adds brings it back to the right date.
    process.env.TZ = here;
    const numbers = { twitch: { connected: true, followerHistory } } as unknown as PlatformNumbers;
    const span = { from: new Date(2026, 2, date - 1).getTime(), to: new Date(2026, 2, date + 3).getTime() };
    const metric = GROWTH_METRICS.find(({ key }) => key === 'twitchFollowers')!;
    const rows = growthRows(metric, span, { streams: [], numbers }) as GrowthRow[];
    // Four days are expected: 3 and 5 from the history, and 0 for the day between and the one
    // after. The day before the first entry lies in the span but gets no row. The slice keeps
    // date, hour and minute, which shows that each row begins at local midnight.
    expect(rows.map(({ ts, value }) => [new Date(ts).toString().slice(4, 21), value])).toEqual(
      [3, 0, 5, 0].map((value, later) => [`Mar ${String(date + later).padStart(2, '0')} 2026 00:00`, value]),
    );
  },
);

test('what nobody told of a video is left out', () => {
  const video = { id: 'a', title: 'A', publishedAt: '2026-06-05T12:00Z', viewCount: null };
  const recentVideos = [video, { ...video, id: 'b', title: 'B', viewCount: 7 }];
  const numbers = { youtube: { connected: true, recentVideos } } as unknown as PlatformNumbers;
  const metric = GROWTH_METRICS.find(({ key }) => key === 'youtubeVideoViews')!;
  // Video A has null views and must not turn up as a row of 0.
  expect(growthRows(metric, ALL, { streams: [], numbers })).toMatchObject([{ title: 'B', value: 7 }]);
});
