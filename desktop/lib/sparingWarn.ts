const LINES = 60;
const PERIOD_MS = 60_000;
const LONGEST = 300;

/**
 * Warns about what any website can set off. An open tab can knock a thousand times a second, with addresses of
 * thousands of characters: without a limit, its refusals would fill the disk.
 */
export function createSparingWarn() {
  let since = 0;
  let lines = 0;

  return (...words: unknown[]) => {
    const now = Date.now();
    if (Math.abs(now - since) >= PERIOD_MS) {
      since = now;
      lines = 0;
    }
    if (++lines <= LINES) console.warn(words.join(' ').slice(0, LONGEST));
  };
}
