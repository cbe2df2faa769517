/** Clocks are corrected by less all the time. */
const STEP_MS = 2000;

/** Notices when somebody, or a time server, sets the PC's clock. `isAsleep`: a PC that sleeps jumps ahead too. */
export function watchClock(isAsleep: () => boolean) {
  const apart = () => Date.now() - performance.now();
  let before = apart();

  return {
    /** By how many milliseconds it was set since the last look. */
    wasSetBy() {
      const now = apart();
      const step = now - before;
      before = now;
      return Math.abs(step) < STEP_MS || isAsleep() ? 0 : Math.round(step);
    },
  };
}
