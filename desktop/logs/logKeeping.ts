import type { Store } from '../store/index.ts';
import { normalizeDays, prune, scan } from './logRetention.ts';

/** Start-up is left alone, and the streamer has time to change the period. */
const FIRST_RUN_MS = 10 * 60_000;
const PERIOD_MS = 6 * 60 * 60_000;

interface Deps {
  store: Pick<Store, 'settings'>;
  /** Null while logging to disk is off. */
  dir: () => string | null;
}

/** How long the diagnostic logs stay. */
export function createLogKeeping({ store, dir: folder }: Deps) {
  let timers: NodeJS.Timeout[] = [];
  const savedDays = () => normalizeDays(store.settings.dataLog?.diagnosticLogDays);

  async function run(days: unknown = savedDays(), why = 'scheduled') {
    const keep = normalizeDays(days);
    const dir = folder();
    if (!dir || keep === 0) return { days: keep, removed: 0, bytes: 0, failed: 0 };
    const result = await prune(dir, keep);
    const { removed, bytes, failed } = result;
    if (removed || failed) {
      console.log(
        `[logs] retention (${why}, keep ${keep} days): removed ${removed} file(s), ${Math.round(bytes / 1024)} KB` +
          (failed ? `, ${failed} could not be removed` : ''),
      );
    }
    return result;
  }

  function stop() {
    for (const timer of timers) clearTimeout(timer);
    timers = [];
  }

  return {
    run,
    /** What is there, and what a period would remove. */
    async state(days: unknown = savedDays()) {
      const dir = folder();
      const found = dir ? await scan(dir, days) : null;
      return {
        days: savedDays(),
        askedDays: normalizeDays(days),
        files: found?.files ?? 0,
        bytes: found?.bytes ?? 0,
        oldest: found?.oldest ?? null,
        expiredFiles: found?.expired.files ?? 0,
        expiredBytes: found?.expired.bytes ?? 0,
      };
    },
    start() {
      stop();
      timers = [setTimeout(run, FIRST_RUN_MS), setInterval(run, PERIOD_MS)];
      for (const timer of timers) timer.unref();
    },
    stop,
  };
}
export type LogKeeping = ReturnType<typeof createLogKeeping>;
