import { createBackoff } from '../../lib/backoff.ts';

const CALM_MS = 5 * 60_000;

/**
 * The waits after a join that failed or a socket that dropped. EulerStream lets an address join a hundred times a day,
 * so they grow until a day of trouble fits in, and begin anew once a connection has stood for a while.
 */
export function createJoinWaits() {
  const backoff = createBackoff({ base: 5000, cap: 15 * 60_000, floor: 5000 });
  /** When the last wait ended. */
  let endedAt = 0;
  return {
    /** `askedMs`: how long EulerStream wants to be left alone; 0 when it doesn't say. */
    next(askedMs = 0) {
      if (Date.now() - endedAt > CALM_MS) backoff.reset();
      const waitMs = askedMs || backoff.next();
      endedAt = Date.now() + waitMs;
      return waitMs;
    },
    reset() {
      endedAt = 0;
    },
  };
}
