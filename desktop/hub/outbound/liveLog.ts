interface Entry {
  id: number;
  at: number;
}

const SENT_AT_START = 100;

/** A short log that pages follow live. Its numbers go on rising when it is emptied. */
export function createLiveLog<T extends Entry>(send: (entry: T) => void, max: () => number) {
  const entries: T[] = [];
  let lastId = 0;

  return {
    add(fields: Omit<T, 'id' | 'at'>): T {
      const entry = { id: ++lastId, at: Date.now(), ...fields } as T;
      entries.push(entry);
      entries.splice(0, entries.length - Math.max(10, max()));
      send(entry);
      return entry;
    },
    all: () => [...entries],
    newest: () => entries.slice(-SENT_AT_START),
    clear() {
      entries.length = 0;
    },
  };
}
