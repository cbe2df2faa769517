// What a page keeps in its browser. The browser may forbid it or be full: the page then works without a memory.

/** The storage is asked for at each use: where it is forbidden, naming it already throws. */
function createMemory(storage: () => Storage) {
  function recall(name: string): string | null {
    try {
      return storage().getItem(name);
    } catch {
      return null;
    }
  }
  /** Answers whether it is kept. */
  function keep(name: string, text: string) {
    try {
      storage().setItem(name, text);
      return true;
    } catch {
      return false;
    }
  }
  return {
    recall,
    keep,
    /** Null for what is missing or damaged. */
    recallJson(name: string): unknown {
      try {
        return JSON.parse(recall(name) ?? '');
      } catch {
        return null;
      }
    },
    keepJson: (name: string, value: unknown) => keep(name, JSON.stringify(value)),
    forget(name: string) {
      try {
        storage().removeItem(name);
      } catch {
        // It couldn't be kept either.
      }
    },
  };
}

export const { recall, recallJson, keep, keepJson, forget } = createMemory(() => localStorage);

/** Outlives a reload, and ends with the window. */
export const windowMemory = createMemory(() => sessionStorage);
