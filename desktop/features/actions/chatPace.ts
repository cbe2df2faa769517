const PERIOD_MS = 5 * 60_000;
const SLOT_MS = 10_000;

/** How many lines chat had in the last five minutes. */
export function createChatPace() {
  /** By their slot of ten seconds. */
  const counts = new Map<number, number>();

  function forget(now: number) {
    for (const slot of counts.keys()) if (slot * SLOT_MS < now - PERIOD_MS) counts.delete(slot);
  }

  return {
    note() {
      const now = performance.now();
      const slot = Math.floor(now / SLOT_MS);
      if (!counts.has(slot)) forget(now);
      counts.set(slot, (counts.get(slot) ?? 0) + 1);
    },
    count() {
      forget(performance.now());
      return [...counts.values()].reduce((sum, count) => sum + count, 0);
    },
  };
}
