/** A clock that is put back by more is believed. */
const STEP_MS = 10 * 60_000;

/**
 * When rows are recorded. That never goes back, also where the PC's clock is put right: rows from before a save or a
 * restart stay earlier than those behind it, even within one millisecond. `savedAt`: the last save.
 */
export function createRowClock(savedAt: number) {
  let earliest = savedAt + 1;

  function now() {
    const at = Date.now();
    if (at > earliest || earliest - at > STEP_MS) earliest = at;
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
