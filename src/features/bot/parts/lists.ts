/** The list with one of its entries changed. An entry that has gone meanwhile stays gone. */
export const changed = <Entry extends { id: string }>(
  list: readonly Entry[],
  id: string,
  fields: Partial<Entry>,
) => list.map(entry => (entry.id === id ? { ...entry, ...fields } : entry));

export const without = <Entry extends { id: string }>(list: readonly Entry[], id: string) =>
  list.filter(entry => entry.id !== id);

/** The same for entries that have no id. */
export const changedAt = <Entry>(list: readonly Entry[], index: number, entry: Entry) =>
  list.with(index, entry);
export const withoutAt = <Entry>(list: readonly Entry[], index: number) => list.toSpliced(index, 1);
