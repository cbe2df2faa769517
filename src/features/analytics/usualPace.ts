import { alertsOf, subsOf } from '#shared/alertCounts.ts';
import { hoursLive, type Stream, supportOf } from './stream.ts';

const SHORTEST_HOURS = 1 / 6;
const MOST = 5;
const FEWEST = 2;
/** Below it, one viewer more would be news. */
const FEWEST_EXPECTED = 5;

/** What streams are compared by. */
const COUNTS = {
  chats: ({ chats }: Stream) => chats,
  uniqueChatters: ({ uniqueChatters }: Stream) => uniqueChatters,
  firstTimeChatters: ({ firstTimeChatters }: Stream) => firstTimeChatters,
  follows: ({ follows }: Stream) => follows,
  alerts: alertsOf,
  gifts: ({ gifts }: Stream) => gifts,
  subs: subsOf,
  support: supportOf,
};
export type Compared = keyof typeof COUNTS;

export interface UsualPace {
  perHour: Record<Compared, number>;
  /** How many earlier streams it was taken from. */
  count: number;
}

function median(values: readonly number[]) {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = sorted.length / 2;
  return (sorted[Math.floor(middle)]! + sorted[Math.ceil(middle) - 1]!) / 2;
}

/** What the streamer's last streams before this one got in an hour; null while there are too few. */
export function usualPaceAmong(
  streams: readonly Stream[],
  { startedAt }: Pick<Stream, 'startedAt'>,
): UsualPace | null {
  const earlier = streams
    .filter(one => one.startedAt < startedAt && !one.isLive && !one.tiny && hoursLive(one) >= SHORTEST_HOURS)
    .slice(0, MOST);
  if (earlier.length < FEWEST) return null;
  const rate = (count: (stream: Stream) => number) =>
    median(earlier.map(stream => count(stream) / hoursLive(stream)));
  const perHour = Object.fromEntries(Object.entries(COUNTS).map(([name, count]) => [name, rate(count)]));
  return { perHour: perHour as UsualPace['perHour'], count: earlier.length };
}

/** How a finished stream did beside one of the same length; null where that would say nothing. */
export function comparedWithUsual(stream: Stream, usual: UsualPace | null, what: Compared = 'chats') {
  const expected = usual && !stream.isLive ? usual.perHour[what] * hoursLive(stream) : 0;
  if (expected < FEWEST_EXPECTED) return null;
  return { expected, change: COUNTS[what](stream) / expected - 1 };
}
