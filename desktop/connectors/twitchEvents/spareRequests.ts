import type { Ask } from './subscriptions.ts';

/** What Twitch allows a sign-in. It fills up again all the time. */
const PER_MINUTE = 800;
/** Bans, timeouts and replies draw on the same limit, and are needed most while a crowd arrives. */
const KEPT_FREE = PER_MINUTE / 2;
const MINUTE_MS = 60_000;

/** Asks only as long as Twitch's limit has plenty left; null otherwise. */
export function createSpareRequests(ask: Ask) {
  let seen = { left: PER_MINUTE, at: performance.now() };
  let underWay = 0;

  function left() {
    const refilled = ((performance.now() - seen.at) / MINUTE_MS) * PER_MINUTE;
    return Math.min(PER_MINUTE, seen.left + refilled) - underWay;
  }

  return async (path: string) => {
    if (left() <= KEPT_FREE) return null;
    underWay++;
    try {
      const answer = await ask(path);
      seen = { left: answer.status === 429 ? 0 : (answer.left ?? left()), at: performance.now() };
      return answer;
    } finally {
      underWay--;
    }
  };
}
