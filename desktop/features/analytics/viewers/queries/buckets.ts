export type Bucket = 'hour' | 'day' | 'week';

export const HOUR_MS = 3_600_000;
export const DAY_MS = 24 * HOUR_MS;
const LENGTHS: Record<Bucket, number> = { hour: HOUR_MS, day: DAY_MS, week: 7 * DAY_MS };
/** A longer row of empty buckets tells nobody anything. */
const FILLED_MAX = 4000;

/** In UTC; weeks begin on Thursday, as 1970 did. */
export const bucketStart = (at: number, bucket: Bucket) => at - (at % LENGTHS[bucket]);

/** From the first bucket to the last, with `empty` ones in between. */
export function fillGaps<T extends { ts: number }>(
  found: readonly T[],
  { from, to, bucket }: { from: number; to: number; bucket: Bucket },
  empty: (ts: number) => T,
): T[] {
  const sorted = found.toSorted((a, b) => a.ts - b.ts);
  const [earliest] = sorted;
  if (!earliest) return [];
  const first = from ? bucketStart(from, bucket) : earliest.ts;
  const steps = (bucketStart(to, bucket) - first) / LENGTHS[bucket];
  if (!(steps > 0 && steps < FILLED_MAX)) return sorted;
  const known = new Map(sorted.map(row => [row.ts, row]));
  return Array.from({ length: steps + 1 }, (_, step) => {
    const ts = first + step * LENGTHS[bucket];
    return known.get(ts) ?? empty(ts);
  });
}
