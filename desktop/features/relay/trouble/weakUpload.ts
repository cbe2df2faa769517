import { lateNow } from '#shared/relay/dropWords.ts';
import type { Sent } from './drops.ts';

/** A weak line comes and goes. From when on a platform counts as late, `pusher/delay.ts` says. */
const CALM_MS = 60_000;

/** What to tell of a stream that comes late, until it has come in time for a while; null when all is well. */
export function createWeakUpload() {
  let late: ReturnType<typeof lateNow> = null;
  let calmAt = 0;

  return (destinations: readonly Sent[]) => {
    const now = lateNow(destinations);
    if (now) {
      late = now;
      calmAt = performance.now() + CALM_MS;
    }
    return performance.now() < calmAt ? late : null;
  };
}
