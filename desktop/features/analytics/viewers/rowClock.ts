import type { MetricsEventRow } from '#shared/contract/viewerMetrics.ts';

/** A clock that is put back by more is believed. */
export const CLOCK_STEP_MS = 10 * 60_000;

/** What is counted up to a moment is told by it from what comes later. */
export const orderOf = ({ at, order = at }: MetricsEventRow) => order;

/**
 * Puts rows in their order, which the PC's clock doesn't once it was put back: those from before a save or a restart
 * come first, even within one millisecond. `savedAt`: the last save.
 */
export function createRowClock(savedAt: number) {
  let earliest = savedAt + 1;

  function now() {
    const at = Date.now();
    if (at > earliest || earliest - at > CLOCK_STEP_MS) earliest = at;
    return earliest;
  }
  return {
    now,
    /** Whatever is recorded from here on is later than the answer. */
    endMoment() {
      const at = now();
      earliest = at + 1;
      return at;
    },
  };
}
