import { guard } from '../lib/guard.ts';
import { inTime } from '../lib/inTime.ts';

export interface Ending {
  name: string;
  stop?(): unknown;
  /** How long the rest waits for it. */
  stopsWithinMs?: number;
}

const PATIENCE_MS = 1000;
/** A quit must never seem to hang. */
const ALL_MS = 4000;
const LAST_WRITES_MS = 500;

/**
 * Ends one after the other, since each may need those behind it to its own end. Whatever fails or runs over is
 * reported and left behind. `atOnce` waits for none in between: the process may be gone in the next moment.
 */
export async function endInOrder(endings: Ending[], { atOnce = false } = {}) {
  const start = performance.now();
  const left = () => ALL_MS - (performance.now() - start);
  const still = new Map<string, Promise<unknown>>();

  for (const { name, stop, stopsWithinMs = PATIENCE_MS } of endings) {
    const ended = guard('stop', name, () => stop?.());
    if (!(ended instanceof Promise)) continue;
    still.set(name, ended);
    void ended.then(() => still.delete(name));
    const ms = Math.min(stopsWithinMs, left());
    if (atOnce || ms <= 0) continue;
    await guard('stop', name, () =>
      inTime(ms, ended, `not done after ${Math.round(ms)} ms, the rest goes on`),
    );
  }
  const ms = Math.max(left(), LAST_WRITES_MS);
  await inTime(ms, Promise.all(still.values()), '').catch(() =>
    console.warn('[stop] given up on:', [...still.keys()].join(', ')),
  );
}
