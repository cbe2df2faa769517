// Lists of records that are known by their id.

interface Item {
  id: string;
}

/** The record in the place of its older self, or at the end. */
export const putById = <Kept extends Item>(list: readonly Kept[], item: Kept): Kept[] =>
  list.some(({ id }) => id === item.id)
    ? list.map(old => (old.id === item.id ? item : old))
    : [...list, item];

/** One that has gone meanwhile stays gone. */
export const changeById = <Kept extends Item>(
  list: readonly Kept[],
  id: string,
  fields: Partial<Kept>,
): Kept[] => list.map(item => (item.id === id ? { ...item, ...fields } : item));

export const removeById = <Kept extends Item>(list: readonly Kept[], id: string): Kept[] =>
  list.filter(item => item.id !== id);
