import { setTimeout as wait } from 'node:timers/promises';

const RETRY_MS = 3000;
/** So many failed polls in a row make the numbers old. */
const STALE_AFTER = 3;

interface Options {
  /** For the log, in brackets. */
  name: string;
  retryMs?: number;
  warn?: (line: string) => void;
  sleep?: (ms: number) => Promise<unknown>;
}

/** Tries a failed poll once more, and logs an outage at its beginning and its end instead of at every poll. */
export function createStatsGuard({
  name,
  retryMs = RETRY_MS,
  warn = console.warn,
  sleep = ms => wait(ms, undefined, { ref: false }),
}: Options) {
  let failures = 0;

  async function withRetry(attempt: () => Promise<void>) {
    try {
      await attempt();
    } catch {
      await sleep(retryMs);
      await attempt();
    }
  }

  return {
    /** `attempt` throws when the platform gave no answer. */
    async run(attempt: () => Promise<void>): Promise<{ ok: boolean; stale: boolean }> {
      try {
        await withRetry(attempt);
      } catch (error) {
        failures++;
        if (failures === 1) warn(`[${name}] stats poll failed: ${(error as Error).message}`);
        return { ok: false, stale: failures >= STALE_AFTER };
      }
      if (failures > 0) {
        warn(`[${name}] stats poll recovered after ${failures} ${failures === 1 ? 'poll' : 'polls'}`);
      }
      failures = 0;
      return { ok: true, stale: false };
    },
    /** There is nothing left to ask about. */
    reset() {
      failures = 0;
    },
  };
}
