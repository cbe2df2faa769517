import { setImmediate } from 'node:timers/promises';

/** How long steps that wait for nothing may keep chat and overlays waiting. */
const BUSY_MS = 5;

/**
 * Runs that begin together don't mix, or each of five gifted subs would read what the last one has counted: a run goes as
 * far as it can without waiting for anything before the next one begins. Chat and overlays work in between.
 */
export function createTurns() {
  let since = performance.now();
  let pausing = 0;
  /** Ends when the next run may begin. Null: at once. */
  let free: Promise<void> | null = null;

  async function untilItWaits() {
    do await setImmediate();
    while (pausing > 0);
  }

  return {
    begin(run: () => Promise<void>): Promise<void> {
      const ended = free ? free.then(run) : run();
      const waits = free ? free.then(untilItWaits) : untilItWaits();
      const next = Promise.race([ended, waits])
        .catch(() => {})
        .then(() => {
          if (free === next) free = null;
        });
      free = next;
      return ended;
    },
    async letOthersWork() {
      if (performance.now() - since < BUSY_MS) return;
      pausing++;
      await setImmediate();
      pausing--;
      since = performance.now();
    },
  };
}
export type Turns = ReturnType<typeof createTurns>;
