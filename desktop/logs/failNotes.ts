import { asText } from './asText.ts';

const QUIET_MS = 60_000;
const MAX_TAGS = 500;
const MAX_MESSAGE = 500;

const messageOf = (error: unknown) =>
  (error as { message?: unknown } | null | undefined)?.message ?? error ?? 'failed';

/**
 * A line for a failure that the app gets over: at most one a minute for each tag, with the number of repeats
 * left out since. An outage can't flood the log.
 */
export function createFailNotes() {
  const notes = new Map<string, { at: number; skipped: number }>();

  /** `tag` names the area and the operation: "twitch.stats". Answers whether the line was written. */
  function noteFail(tag: string, error?: unknown, extra?: unknown): boolean {
    try {
      const key = String(tag || 'unknown');
      const last = notes.get(key);
      const now = Date.now();
      if (last && Math.abs(now - last.at) < QUIET_MS) {
        last.skipped++;
        return false;
      }
      notes.set(key, { at: now, skipped: 0 });
      if (notes.size > MAX_TAGS) notes.delete(notes.keys().next().value as string);

      const more = last?.skipped ? ` (+${last.skipped} more in the last minute)` : '';
      const details = extra === undefined || extra === null ? '' : ` ${asText(extra)}`;
      console.warn(`[fail] ${key}: ${String(messageOf(error)).slice(0, MAX_MESSAGE)}${details}${more}`);
      return true;
    } catch {
      return false;
    }
  }

  /** For `promise.catch(logFail('twitch.stats'))`. */
  const logFail = (tag: string, extra?: unknown) => (error: unknown) => {
    noteFail(tag, error, extra);
  };

  return { noteFail, logFail };
}
export type NoteFail = ReturnType<typeof createFailNotes>['noteFail'];
export type LogFail = ReturnType<typeof createFailNotes>['logFail'];
