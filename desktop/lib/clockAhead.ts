/** Longer than an answer may take: a right clock passes for a right one. */
const WRONG_MS = 20_000;

/**
 * How far this PC's clock is ahead of the service's that answered just now, below 0 where it is behind. Whoever compares a
 * service's times with the PC's own adds it to them.
 */
export function clockAhead(headers: Headers): number {
  const ahead = Date.now() - Date.parse(headers.get('date') ?? '');
  return Math.abs(ahead) > WRONG_MS ? ahead : 0;
}
