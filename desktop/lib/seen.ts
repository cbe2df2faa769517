/** Tells what comes a second time, as long as it is among the last `max` that came. */
export function createSeen(max: number) {
  const ids = new Set<string>();

  return {
    /** Remembers the id. True when it is new. */
    add(id: string) {
      const isNew = !ids.delete(id);
      ids.add(id);
      if (ids.size > max) ids.delete(ids.values().next().value!);
      return isNew;
    },
    has: (id: string) => ids.has(id),
    /** Oldest first. */
    all: () => [...ids],
    clear: () => ids.clear(),
  };
}
