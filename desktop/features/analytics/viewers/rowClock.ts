/** A clock that is put back by more is believed. */
const STEP_MS = 60_000;

/** Tells rows apart that were recorded before and after a save, even within one millisecond. */
export function createRowClock() {
  let earliest = 0;

  function now() {
    const at = Date.now();
    return at < earliest && earliest - at < STEP_MS ? earliest : at;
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
