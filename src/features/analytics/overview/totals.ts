import type { Answer } from '#shared/contract/index.ts';
import type { PlatformBreakdownRow } from '#shared/contract/viewerMetrics.ts';
import { clamp } from '#shared/settings/rules.ts';
import { DAY, HOUR } from '../formats.ts';
import type { Stream } from '../stream.ts';

export type Overview = Answer<'GET /api/metrics/overview'>;

/** What a stretch of time came to. */
export interface Totals {
  streams: number;
  hours: number;
  chats: number;
  follows: number;
  /** In US dollars, about. */
  earned: number;
}

const sum = <Item>(items: readonly Item[], count: (item: Item) => number) =>
  items.reduce((total, item) => total + count(item), 0);

/** The running stream counts up to the end of the range: its chats do too. */
const hoursWithin = ({ startedAt, endedAt, isLive }: Stream, to: number) =>
  Math.max(0, (isLive ? to : endedAt) - startedAt) / HOUR;

function totalsOf(
  streams: readonly Stream[],
  platforms: readonly PlatformBreakdownRow[] | undefined,
  to: number,
): Totals {
  return {
    streams: streams.length,
    hours: sum(streams, stream => hoursWithin(stream, to)),
    chats: platforms ? sum(platforms, ({ chats }) => chats) : sum(streams, ({ chats }) => chats),
    follows: sum(platforms ?? [], ({ follows }) => follows),
    earned: sum(platforms ?? [], ({ profit }) => profit),
  };
}

/** The range and the one before it. Without an answer only the streams tell anything. */
export function rangeTotals(
  streams: readonly Stream[],
  { from, to }: { from: number; to: number },
  answer: Overview | null,
) {
  const prevFrom = from - (to - from);
  const now = streams.filter(({ startedAt }) => startedAt >= from && startedAt <= to);
  const before = streams.filter(({ startedAt }) => startedAt >= prevFrom && startedAt < from);
  return {
    streams: now,
    now: totalsOf(now, answer?.platforms, to),
    before: totalsOf(before, answer?.prevPlatforms, from),
  };
}

/** The totals of the range piece by piece. */
export function rangeSeries(
  streams: readonly Stream[],
  { from, to }: { from: number; to: number },
  daily: Overview['daily'],
  slot: number,
) {
  const slots = Math.ceil((to - from) / slot);
  const empty = (): number[] => Array(slots).fill(0);
  const series = { streams: empty(), hours: empty(), chats: empty(), follows: empty(), earned: empty() };
  const add = (name: keyof Totals, at: number, count: number) => {
    series[name][clamp(Math.floor((at - from) / slot), 0, slots - 1)]! += count;
  };
  for (const { ts, chats, follows, profit } of daily) {
    // Right after midnight, its beginning would put two whole days into the first piece.
    const middle = ts + DAY / 2;
    add('chats', middle, chats);
    add('follows', middle, follows);
    add('earned', middle, profit);
  }
  for (const stream of streams) {
    add('streams', stream.startedAt, 1);
    add('hours', stream.startedAt, hoursWithin(stream, to));
  }
  return series;
}
export type Series = ReturnType<typeof rangeSeries>;
