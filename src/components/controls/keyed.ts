/** Each with a key for its row, also where several have the same name: viewers may be called alike. */
export function keyed<Item>(
  items: readonly Item[],
  nameOf: (item: Item) => string,
): [key: string, item: Item][] {
  const seen = new Map<string, number>();
  return items.map(item => {
    const name = nameOf(item);
    const count = seen.get(name) ?? 0;
    seen.set(name, count + 1);
    return [`${name} ${count}`, item];
  });
}
