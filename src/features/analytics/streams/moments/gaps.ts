/*
 * Turns a histogram of chat silences into four bands with counts and shares, the bucket where the
 * typical silence lies, and the totals of long and dead ones. Bands are cut on whole buckets, so
 * the borders fit when the bucket width divides 30, 120 and 300 seconds.
 */
import type { StreamSession } from '#shared/contract/streamAnalytics.ts';
import { msg } from '../../../../i18n/index.ts';

const USUAL_SEC = 30;

/** From so many seconds on. */
const BANDS = [
  { from: 0, tone: 'success', label: msg('Flowing'), range: msg('< 30s') },
  { from: 30, tone: 'neutral', label: msg('Breathing'), range: msg('30s to 2m') },
  { from: 120, tone: 'warning', label: msg('Quiet'), range: msg('2 to 5m') },
  { from: 300, tone: 'danger', label: msg('Dead air'), range: msg('5m +') },
] as const;

/** How long chat was silent between two lines; null when nothing is known. */
export function gapsOf({ gapBuckets, gapBucketsSec }: Pick<StreamSession, 'gapBuckets' | 'gapBucketsSec'>) {
  const total = gapBuckets.reduce((sum, count) => sum + count, 0);
  if (total === 0) return null;
  // A width of 0 falls back as well, since place divides by it.
  const width = gapBucketsSec || USUAL_SEC;
  // The cap lets the last band, whose end is infinite, run to the last bucket. At width 30, 120
  // seconds gives bucket 4 and 300 gives 10.
  const place = (seconds: number) => Math.min(gapBuckets.length, Math.floor(seconds / width));
  const bands = BANDS.map((band, index) => {
    const end = BANDS[index + 1]?.from ?? Number.POSITIVE_INFINITY;
    const count = gapBuckets.slice(place(band.from), place(end)).reduce((sum, one) => sum + one, 0);
    return { ...band, count, share: count / total };
  });
  // Adds up buckets until half of all silences are reached: with 12 of 16 in bucket 0, that is
  // already past 8.
  let seen = 0;
  const typical = gapBuckets.findIndex(count => {
    seen += count;
    return seen >= total / 2;
  });
  const [, , quiet, dead] = bands;
  return {
    bands,
    /** In seconds: half of all silences were no longer. */
    typical: { from: typical * width, to: (typical + 1) * width },
    dead: dead!.count,
    long: quiet!.count + dead!.count,
  };
}
