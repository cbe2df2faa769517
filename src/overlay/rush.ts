/** More news than this within the time, which is one a second, and nobody follows how each of it comes and goes. */
const CALM = 5;
const WINDOW_MS = 5000;

/**
 * Whether news rushes by. Rows then stand where they belong at once: moving them all would cost the game beside it more
 * than anybody sees.
 */
export function createRush() {
  let arrivals: number[] = [];
  return {
    /** `news`: how much of it has come just now. */
    isOn(news: number, now: number) {
      arrivals = [...arrivals, ...Array<number>(news).fill(now)].filter(at => now - at < WINDOW_MS);
      return arrivals.length > CALM;
    },
    end() {
      arrivals = [];
    },
  };
}
