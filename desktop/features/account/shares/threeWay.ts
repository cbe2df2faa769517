import { isText, itemsOf, own, toText } from '#shared/settings/rules.ts';
import { stableHash } from './stableHash.ts';

/** A list as both sides held it when they last agreed: the hash of each entry by its name. */
export type Entries = Record<string, string>;

/** A word is its own name. */
const nameOf = (item: unknown, key: string) => toText(isText(item) ? item : own(item, key)).toLowerCase();
const byName = (list: unknown, key: string) =>
  new Map(
    itemsOf(list)
      .filter(item => nameOf(item, key))
      .map(item => [nameOf(item, key), item]),
  );

export const entriesOf = (list: unknown, key = 'id'): Entries =>
  Object.fromEntries([...byName(list, key)].map(([name, item]) => [name, stableHash(item)]));

/**
 * A list with what either side added, changed or deleted since they agreed. Where both changed one entry, that of
 * `kept` counts, and one that was changed outlives its deletion.
 */
export function mergeEntries(kept: unknown, other: unknown, agreed: Entries = {}, key = 'id'): unknown[] {
  const before = new Map(Object.entries(agreed));
  const [mine, theirs] = [byName(kept, key), byName(other, key)];
  const isAsBefore = (item: unknown) => before.get(nameOf(item, key)) === stableHash(item);

  const left = itemsOf(kept).flatMap(item =>
    isAsBefore(item) ? (theirs.get(nameOf(item, key)) ?? []) : [item],
  );
  const added = [...theirs].filter(([name, item]) => !mine.has(name) && !isAsBefore(item));
  return [...left, ...added.map(([, item]) => item)];
}
