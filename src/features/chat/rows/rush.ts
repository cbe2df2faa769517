/** More new rows than this within a second, and nobody could follow how they come and go. */
const CALM = 5;

/**
 * Tells from the rows' rising numbers whether chat rushes by. Rows then stand where they belong at once: a browser
 * without a graphics card can't move them all.
 */
export function createRushWatch() {
  let newest = 0;
  let arrivals: number[] = [];

  return (ids: readonly number[], now: number) => {
    const news = ids.filter(id => id > newest);
    newest = Math.max(newest, ...news);
    arrivals = [...arrivals, ...news.map(() => now)].filter(at => now - at < 1000);
    return arrivals.length > CALM;
  };
}
