// Lists that an engine changes one record at a time.

interface Item {
  id: string;
}

/** The record in the place of its older self, or at the end. */
export const put = <Kept extends Item>(list: readonly Kept[], item: Kept): Kept[] =>
  list.some(({ id }) => id === item.id)
    ? list.map(old => (old.id === item.id ? item : old))
    : [...list, item];

export const without = <Kept extends Item>(list: readonly Kept[], id: string): Kept[] =>
  list.filter(item => item.id !== id);
