// What the browser of OBS 28 to 30 lacks and the pages use. TypeScript refuses whatever is newer than this.

type Older = { prototype: object };

/** As the browser's own would be: nobody finds them by going through an object. */
function fill(kind: Older | object, name: string, value: unknown) {
  if (!(name in kind)) Object.defineProperty(kind, name, { value, writable: true, configurable: true });
}

const LISTS: object[] = [Array.prototype, Object.getPrototypeOf(Uint8Array.prototype)];
for (const list of LISTS) {
  fill(list, 'toReversed', function (this: unknown[]) {
    return this.slice().reverse();
  });
  fill(list, 'toSorted', function (this: unknown[], compare?: (a: unknown, b: unknown) => number) {
    return this.slice().sort(compare);
  });
  fill(list, 'with', function (this: unknown[], at: number, value: unknown) {
    const copy = this.slice();
    copy[at < 0 ? at + copy.length : at] = value;
    return copy;
  });
}
fill(Array.prototype, 'toSpliced', function (this: unknown[], ...change: [number, number, ...unknown[]]) {
  const copy = this.slice();
  copy.splice(...change);
  return copy;
});

fill(Map, 'groupBy', <Item, Key>(items: Iterable<Item>, keyOf: (item: Item, at: number) => Key) => {
  const groups = new Map<Key, Item[]>();
  let at = 0;
  for (const item of items) {
    const key = keyOf(item, at++);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
});

fill(String.prototype, 'isWellFormed', function (this: string) {
  return !/\p{Surrogate}/u.test(this);
});
fill(String.prototype, 'toWellFormed', function (this: string) {
  return this.replace(/\p{Surrogate}/gu, '\uFFFD');
});

const parse = (...address: ConstructorParameters<typeof URL>) => {
  try {
    return new URL(...address);
  } catch {
    return null;
  }
};
fill(URL, 'parse', parse);
fill(URL, 'canParse', (...address: ConstructorParameters<typeof URL>) => parse(...address) !== null);

fill(Element.prototype, 'checkVisibility', function (this: Element) {
  return this.getClientRects().length > 0;
});
