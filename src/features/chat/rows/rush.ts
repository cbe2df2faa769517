import type { ChatRow } from '../../../live/index.tsx';

/** More new rows than this within the time, which is one a second, and nobody follows how each of them comes and goes. */
const CALM = 5;
const WINDOW_MS = 5000;

interface Row extends Pick<ChatRow, 'isFresh'> {
  message: { id: number };
}

/**
 * Tells from the rows' rising numbers whether chat rushes by. Rows then stand where they belong at once: moving them all
 * would cost the game beside it more than anybody sees.
 */
export function createRushWatch() {
  let newest = 0;
  let arrivals: number[] = [];

  return (rows: readonly Row[], now: number) => {
    // A chat that was cleared begins anew.
    if (rows.length === 0) arrivals = [];
    const ids = rows.filter(({ isFresh }) => isFresh).map(({ message }) => message.id);
    const news = ids.filter(id => id > newest);
    newest = Math.max(newest, ...news);
    arrivals = [...arrivals, ...news.map(() => now)].filter(at => now - at < WINDOW_MS);
    return arrivals.length > CALM;
  };
}
