const LINES = 60;
const PERIOD_MS = 60_000;
const LONGEST = 300;

/** True for the first 60 calls of a minute: what can happen a thousand times a second must not fill the disk. */
export function createSparing() {
  let since = 0;
  let lines = 0;

  return () => {
    const now = Date.now();
    if (Math.abs(now - since) >= PERIOD_MS) {
      since = now;
      lines = 0;
    }
    return ++lines <= LINES;
  };
}

/** Warns about what any website can set off: an open tab can knock without end, with addresses of any length. */
export function createSparingWarn() {
  const may = createSparing();
  return (...words: unknown[]) => {
    if (may()) console.warn(words.join(' ').slice(0, LONGEST));
  };
}
