/** Tells what comes a second time, as long as it is among the last `max`. */
export function createSeen(max: number) {
  const ids = new Set<string>();

  return {
    /** Remembers the id. True when it is new. */
    add(id: string) {
      if (ids.has(id)) return false;
      ids.add(id);
      if (ids.size > max) ids.delete(ids.values().next().value!);
      return true;
    },
    clear: () => ids.clear(),
  };
}
