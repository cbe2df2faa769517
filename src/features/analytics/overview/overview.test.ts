/*
 * Checks the overview's totals, series, sentences, tips and chart markers on streams and rows made
 * up in memory. Stream lists run from newest to oldest, because the totals take the last one as
 * the moment the app was first there. Where weekdays or hours matter, dates are built in local
 * time, as the code under test reads them that way. The server's answer is null or cut down to a
 * few fields, so the totals come from the streams alone.
 */
import { expect, test } from 'vitest';
import type { TimelineRow } from '#shared/contract/streamAnalytics.ts';
import { markersOf } from '../charts/markers.ts';
import { DAY, HOUR, MINUTE } from '../formats.ts';
import type { Stream } from '../stream.ts';
import { busyGrid } from './busyGrid.ts';
import { paceSentences } from './pace.ts';
import { labelsOf } from './ranges.ts';
import { summarySentences } from './summarySentences.ts';
import { nextTips } from './tips.ts';
import { type Overview, rangeSeries, rangeTotals } from './totals.ts';

/**
 * Noon on Monday, June 15, 2026, local time: months count from 0, so 5 is June.
 */
const TO = new Date(2026, 5, 15, 12).getTime();
const WEEK = { from: TO - 7 * DAY, to: TO };

/**
 * The cast lets a test name just the fields it needs; each stream has 10 chats unless `more` says
 * otherwise.
 */
const stream = (startedAt: number, hours: number, more: Partial<Stream> = {}) =>
  ({ startedAt, endedAt: startedAt + hours * HOUR, chats: 10, ...more }) as Stream;

test('a stream counts where it began, and the running one up to the end of the range', () => {
  const running = stream(TO - HOUR, 0, { endedAt: 0, isLive: true });
  // The second stream begins exactly at `from` and belongs to the range; the third, a millisecond
  // earlier, to the one before. The last lies outside both and is in neither total, but it's
  // needed: as the oldest stream it shows the app was there for all of the earlier range, without
  // which `before` would be null.
  const streams = [running, stream(WEEK.from, 2), stream(WEEK.from - 1, 3), stream(WEEK.from - 8 * DAY, 3)];
  const { now, before } = rangeTotals(streams, WEEK, null);
  // Hours are 1 for the running stream, up to TO, and 2 for the other. Follows stay 0 because no
  // answer was passed.
  expect(now).toEqual({ streams: 2, hours: 3, chats: 20, follows: 0, earned: 0 });
  expect(before).toMatchObject({ streams: 1, hours: 3 });
  // The day began 5 hours before the range, but days are placed by their middle, 7 hours into it,
  // so its chats land in the first piece.
  const daily = [{ ts: WEEK.from - 5 * HOUR, chats: 4, follows: 1, profit: 0 }];
  const series = rangeSeries(streams.slice(0, 2), WEEK, daily, DAY);
  expect(series.streams).toEqual([1, 0, 0, 0, 0, 0, 1]);
  expect(series.chats).toEqual([4, 0, 0, 0, 0, 0, 0]);
});

test('of time before the app nothing is said, and a schedule that is kept is no change', () => {
  const to = new Date(2026, 5, 15, 12).getTime();
  // Counts back day by day from June 15 and keeps the chosen weekdays. That day's own evening is
  // after noon and falls out. The minute shifts from day to day, so nothing may depend on streams
  // beginning at the same one.
  const evenings = (weekdays: number[], days: number) =>
    Array.from({ length: days }, (_, day) => new Date(2026, 5, 15 - day, 20, (day * 7) % 30))
      .filter(date => date.getTime() <= to && weekdays.includes(date.getDay()))
      .map(date => stream(date.getTime(), 3));
  const said = (streams: Stream[], days: number) => {
    const { now, before: earlier, isKept } = rangeTotals(streams, { from: to - days * DAY, to }, null);
    return summarySentences(now, { earlier, isKept, since: streams.at(-1)!.startedAt }, labelsOf('30d'));
  };
  // In four weeks and two days, one more or less.
  for (const first of [0, 1, 2, 3, 4, 5, 6]) {
    const weekdays = [first, first + 1, first + 2].map(day => day % 7);
    // 30 days are 4 weeks and 2, 90 are 12 weeks and 6, so the same schedule can give unequal
    // counts. 190 days of streams reach back past both 90-day ranges, which keeps `before` from
    // being null.
    for (const days of [30, 90]) {
      expect(said(evenings(weekdays, 190), days)!.headline).toBe('Steady: about the same as before.');
    }
  }
  // Friday to Sunday gives 14 streams against 13 before, but 12 in the last four whole weeks of
  // each range: that counts as kept, and the body says why the numbers differ.
  expect(said(evenings([5, 6, 0], 190), 30)!.body).toMatch(/30 days aren't whole weeks/);
  // Drops three streams in a row but leaves the newest. Now 9 in whole weeks stand against 12, so
  // the schedule isn't kept and the 10 streams against 13 are told as fewer.
  const missed = evenings([2, 4, 6], 190).toSpliced(1, 3);
  expect(said(missed, 30)!.headline).toBe('Fewer streams, but each one held up.');
  // 41 days don't reach the start of the earlier range, 60 days back, so there's nothing to
  // compare with. The oldest stream left is the one of Thursday, May 7.
  expect(said(evenings([2, 4, 6], 41), 30)).toEqual({
    headline: '13 streams and 130 chats.',
    body: expect.stringMatching(
      /^You went live 13 times .* Sendaro has known your streams since May 7, 2026/,
    ),
  });
});

test('shortly after midnight, each day still has a place of its own in the line', () => {
  const to = Date.UTC(2027, 0, 1, 0, 10);
  const daily = Array.from({ length: 8 }, (_, day) => {
    const ts = Date.UTC(2026, 11, 25 + day);
    return { ts, chats: day < 7 ? 10 : 1, follows: 0, profit: 0 };
  });
  // The range begins ten minutes into December 25. Placed by their beginnings, the 25th and 26th
  // would share the first piece. Placed by their middles, each has its own, and the 8th day, past
  // the end, is clamped into the last: 10 + 1.
  expect(rangeSeries([], { from: to - 7 * DAY, to }, daily, DAY).chats).toEqual([10, 10, 10, 10, 10, 10, 11]);
});

/** Streams, hours, chats, and for the range follows too. */
test.each([
  [[0, 0, 0], [0, 0, 0], undefined],
  [[0, 0, 0], [1, 1, 5], 'No streams in the last 7 days.'],
  [[2, 2, 9, 1], [0, 0, 0], 'Good start: 1 new follower in 2 streams.'],
  [[1, 2, 9], [0, 0, 0], 'Good start: 1 stream and 9 chats.'],
  [[1, 1, 50], [4, 1, 40], 'Your chat is getting busier.'],
  [[1, 1, 30], [4, 1, 40], 'A quieter stretch.'],
  [[4, 1, 30], [4, 1, 40], 'Chat was quieter per hour.'],
  [[1, 1, 35], [4, 1, 40], 'Fewer streams, but each one held up.'],
  [[5, 1, 35], [4, 1, 40], 'More streams, and chat kept up.'],
  [[4, 1, 35], [4, 0, 0], 'Steady: about the same as before.'],
])('%j after %j: %s', (now, earlier, headline) => {
  // Numbers left out count as 0, so a row gives follows just where its headline needs them.
  const totals = ([streams = 0, hours = 0, chats = 0, follows = 0]: number[]) => ({
    streams,
    hours,
    chats,
    follows,
    earned: 0,
  });
  // With no streams in either range the summary is null, and `?.` turns that into the `undefined`
  // of the first row. `since` is read only when `earlier` is null, so 0 does here.
  expect(
    summarySentences(totals(now), { earlier: totals(earlier), since: 0, isKept: false }, labelsOf('7d'))
      ?.headline,
  ).toBe(headline);
});

const heatmap = (...cells: [day: number, hour: number, chats: number][]) => {
  // The callback makes a new array for each day; one shared row would show a count under all
  // seven.
  const hours = Array.from({ length: 7 }, (): number[] => Array(24).fill(0));
  for (const [day, hour, chats] of cells) hours[day]![hour] = chats;
  return hours;
};

test('the busiest time is the first of equals, and usual once enough streams were on air then', () => {
  const evening = new Date(2026, 5, 12, 18).getTime();
  // Friday's 18 and 20 o'clock share a three-hour square and make 9, as many as Saturday's one
  // cell, and Friday comes first. The three squares with chat average 20 / 3, so the best is at
  // 1.35 times that.
  const busy = busyGrid(heatmap([5, 18, 3], [5, 20, 6], [6, 1, 9], [1, 3, 2]), [
    stream(evening, 4),
    stream(evening - DAY, 1),
  ]);
  expect(busy).toMatchObject({ active: 3, best: { day: 5, part: 6, isUsual: true } });
  expect(busy.best!.ratio).toBeCloseTo(9 / (20 / 3));
  // The Friday stream runs from 18:00 to 22:00 and so reaches into the next square, which begins
  // at 21:00.
  expect(busy.isUsual({ day: 5, part: 7 })).toBe(true);
  expect(busyGrid([], []).best).toBeNull();
});

test('tips come from what happened, three at most, and greet newcomers only between streams', () => {
  const streams = [stream(new Date(2026, 5, 12, 19).getTime(), 2)];
  // These sit right at the limits: 10 newcomers are just enough, and 1 in 10 coming back is under
  // a fifth. Without supporters there's nobody to thank.
  const people = { supporters: [], regulars: 0, newcomers: 10, couldComeBack: 10, cameBack: 1 };
  const known = {
    range: '7d' as const,
    labels: labelsOf('7d'),
    streams,
    busy: busyGrid(heatmap([1, 3, 2], [2, 3, 2], [3, 9, 20]), streams),
    answer: { people } as unknown as Overview,
    isKnown: true,
    hasRegulars: true,
  };
  const titles = (isLive: boolean) => nextTips({ ...known, isLive }).map(({ title }) => title);
  expect(titles(false)).toEqual([
    'Go live Wednesday around 9 AM',
    'Try Friday at 7 PM, every week',
    'Welcome new chatters by name',
  ]);
  // While live, the welcome drops out and the other two stay.
  expect(titles(true)).toHaveLength(2);
  // Nobody knows how often they streamed before the app was there, nor whom they knew.
  expect(nextTips({ ...known, isKnown: false, hasRegulars: false, isLive: false })).toHaveLength(1);
});

test('a running stream is compared once that says something', () => {
  const said = (chats: number, usual: number) => paceSentences(chats, usual, 1).headline;
  // 9.9 expected chats are too few to compare, so the count stands alone. Of the others, 22
  // against 20 is 10% and under the 15% that is notable, while 24 and 16 are 20% off either way.
  expect([said(9, 9.9), said(22, 20), said(24, 20), said(16, 20)]).toEqual([
    'Chat so far: 9',
    'Chat is about as busy as usual.',
    'Chat is 20% busier than usual.',
    'Chat is 20% quieter than usual.',
  ]);
});

test('marked moments stand apart, the busiest first', () => {
  const rows = Array.from({ length: 21 }, () => ({
    chats: 1,
    gifts: 0,
    giftSubs: 0,
    cheers: 0,
    tips: 0,
    superchats: 0,
    follows: 0,
  })) as TimelineRow[];
  rows[10]!.chats = 8;
  rows[13]!.follows = 3;
  rows[5]!.gifts = 2;
  // The follows at 13 get no marker, being just three rows from the busiest at 10; the gifts at 5
  // are far enough away.
  expect(markersOf(rows, MINUTE).map(({ kind, index }) => [kind, index])).toEqual([
    ['chats', 10],
    ['support', 5],
  ]);
  // The stream's own page tells of this minute too.
  const [busiest] = markersOf(rows, 2 * MINUTE, { at: 7 * MINUTE, chats: 23 });
  // With two minutes to a row, minute 7 falls into row 3. The text takes the 23 chats passed in,
  // not the 1 in that row.
  expect(busiest).toEqual({ kind: 'chats', index: 3, text: 'Busiest: 23 chats a minute' });
  // It began a second before the piece that holds its chat.
  expect(markersOf(rows, MINUTE, { at: 10 * MINUTE - 1000, chats: 8 })[0]!.index).toBe(10);
});
