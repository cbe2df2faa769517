import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { clamp } from '#shared/settings/rules.ts';
import { readDayFileName } from '../lib/dayFiles.ts';
import type { Store } from '../store/index.ts';

const MIN_DAYS = 7;
const MAX_DAYS = 3650;
/** Start-up is left alone, and the streamer has time to change the period. */
const FIRST_RUN_MS = 10 * 60_000;
const PERIOD_MS = 6 * 60 * 60_000;

/** How many days of logs are kept; 0 keeps them all. */
export function normalizeDays(value: unknown): number {
  const days = Math.floor(Number(value));
  return Number.isFinite(days) && days > 0 ? clamp(days, MIN_DAYS, MAX_DAYS) : 0;
}

/** Today and the `days` days before it stay. Counted on the calendar: a day of 23 hours moves nothing. */
function firstKeptDay(days: number, now: number) {
  if (days === 0) return Number.NEGATIVE_INFINITY;
  const today = new Date(now);
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() - days).getTime();
}

async function sizeOf(path: string) {
  const found = await stat(path).catch(() => null);
  return found?.isFile() ? found.size : null;
}

/** What the log folder holds, and what a period of `days` would remove. */
export async function scan(folder: string, days: unknown, now = Date.now()) {
  const keep = normalizeDays(days);
  const cutoff = firstKeptDay(keep, now);
  const result = {
    days: keep,
    files: 0,
    bytes: 0,
    oldest: null as string | null,
    expired: { files: 0, bytes: 0, names: [] as string[] },
  };
  for (const name of await readdir(folder).catch(() => [])) {
    const file = readDayFileName(name);
    const bytes = file && (await sizeOf(join(folder, name)));
    if (!file || bytes === null) continue;
    result.files++;
    result.bytes += bytes;
    if (!result.oldest || file.day < result.oldest) result.oldest = file.day;
    if (file.midnight < cutoff) {
      result.expired.files++;
      result.expired.bytes += bytes;
      result.expired.names.push(name);
    }
  }
  return result;
}

/** Removes what has expired. A file that is open elsewhere counts as failed and waits for the next time. */
export async function prune(folder: string, days: unknown, now = Date.now()) {
  const { days: keep, expired } = await scan(folder, days, now);
  const result = { days: keep, removed: 0, bytes: 0, failed: 0 };
  for (const name of expired.names) {
    const path = join(folder, name);
    try {
      const { size } = await stat(path);
      await rm(path);
      result.removed++;
      result.bytes += size;
    } catch {
      result.failed++;
    }
  }
  return result;
}

interface Deps {
  store: Pick<Store, 'settings'>;
  /** Null while logging to disk is off. */
  dir: () => string | null;
}

/** How long the diagnostic logs stay. */
export function createLogRetention({ store, dir: folder }: Deps) {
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
export type LogRetention = ReturnType<typeof createLogRetention>;
