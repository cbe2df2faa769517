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

interface Span {
  from: number;
  to: number;
}

const sum = <Item>(items: readonly Item[], count: (item: Item) => number) =>
  items.reduce((total, item) => total + count(item), 0);

/** The running stream counts up to the end of the range: its chats do too. */
const hoursWithin = ({ startedAt, endedAt, isLive }: Stream, to: number) =>
  Math.max(0, (isLive ? to : endedAt) - startedAt) / HOUR;

/** How many began in the last whole weeks before a day. Whole days, since nobody begins at the same minute every time. */
function countInWeeks(streams: readonly Stream[], at: number, days: number) {
  const until = new Date(at);
  until.setHours(0, 0, 0, 0);
  const since = new Date(until);
  since.setDate(since.getDate() - (days - (days % 7)));
  return streams.filter(({ startedAt }) => startedAt >= since.getTime() && startedAt < until.getTime())
    .length;
}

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

/** Without an answer only the streams tell anything. The newest comes first. */
export const knownSince = (streams: readonly Stream[], answer: Overview | null) =>
  answer?.knownSince || (streams.at(-1)?.startedAt ?? Number.POSITIVE_INFINITY);

/** The range and the one before it, which is null where the app wasn't there for all of it. */
export function rangeTotals(streams: readonly Stream[], { from, to }: Span, answer: Overview | null) {
  const prevFrom = from - (to - from);
  const now = streams.filter(({ startedAt }) => startedAt >= from && startedAt <= to);
  const earlier = streams.filter(({ startedAt }) => startedAt >= prevFrom && startedAt < from);
  const days = Math.round((to - from) / DAY);
  const inWeeks = countInWeeks(streams, to, days);
  return {
    streams: now,
    now: totalsOf(now, answer?.platforms, to),
    before: prevFrom < knownSince(streams, answer) ? null : totalsOf(earlier, answer?.prevPlatforms, from),
    /** There are more or fewer than before only because the range isn't made of whole weeks. */
    isKept:
      days % 7 > 0 &&
      inWeeks > 0 &&
      now.length !== earlier.length &&
      inWeeks === countInWeeks(streams, from, days),
  };
}

/** The totals of the range piece by piece, from the one in which the app first saw anybody. */
export function rangeSeries(
  streams: readonly Stream[],
  { from, to, since = from }: Span & { since?: number },
  daily: Overview['daily'],
  slot: number,
) {
  const slots = Math.ceil((to - from) / slot);
  const unknown = clamp(Math.floor((since - from) / slot), 0, slots - 1);
  const empty = (): number[] => Array(slots).fill(0);
  const series = { streams: empty(), hours: empty(), chats: empty(), follows: empty(), earned: empty() };
  const add = (name: keyof typeof series, at: number, count: number) => {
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
  for (const values of Object.values(series)) values.splice(0, unknown);
  return series;
}
export type Series = ReturnType<typeof rangeSeries>;
