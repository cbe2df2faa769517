import { isList, isObject, isText, type Members, own, toText } from '#shared/settings/rules.ts';
import { stableHash } from './stableHash.ts';

/** By what an entry is known on every PC, where that isn't its id. A word is its own name. */
const KNOWN_BY: Record<string, string> = {
  'sendaroBot.customCommands': 'name',
  'sendaroBot.points.ranks.tiers': 'name',
  'wheel.items': 'label',
  'polls.saved': 'question',
  'carrouselOverlay.tips': 'tips',
  'censor.presets[].rules': 'from',
};
/** Entries count whole, but for these, which hold lists themselves. */
const IN_PARTS = new Set(['censor.presets[]']);
/** Each step builds on the one before it. */
const WHOLE_LISTS = new Set(['sendaroBot.autoMod.escalation.steps']);
/** Lists that are written as one text. */
const TEXT_LIST = /\.(blockWords\.words|blockLinks\.allowed|blockedWords|blockedUsers|replacements)$/;

/** By their names, in their order. */
export type Parts = Map<string, unknown>;

function byName(items: readonly unknown[], place: string): Parts {
  const parts: Parts = new Map();
  /** How often each name was given. */
  const given = new Map<string, number>();
  for (const item of items) {
    const known = isObject(item) ? own(item, KNOWN_BY[place] ?? 'id') : item;
    const name = toText(known).toLowerCase() || stableHash(item);
    let free = name;
    let count = given.get(name) ?? 1;
    // The same word may stand twice on a wheel, and a thousand times in somebody's file.
    while (parts.has(free)) free = `${name} (${++count})`;
    given.set(name, count);
    parts.set(free, item);
  }
  return parts;
}

const wordsIn = (text: string) =>
  text
    .split(/[\r\n,]/)
    .map(word => word.trim())
    .filter(Boolean);

/** Whether its parts come, go and stand in an order. The members of a section don't. */
export const hasEntries = (value: unknown, place: string) =>
  isList(value) ? !WHOLE_LISTS.has(place) : isText(value) && TEXT_LIST.test(place);

/** What is changed one by one: the members of a section, the entries of a list. Null for what counts whole. */
export function partsOf(value: unknown, place: string): Parts | null {
  if (isList(value)) return hasEntries(value, place) ? byName(value, place) : null;
  if (isText(value)) return hasEntries(value, place) ? byName(wordsIn(value), place) : null;
  if (!isObject(value) || (place.endsWith('[]') && !IN_PARTS.has(place))) return null;
  return new Map(Object.entries(value));
}

/** Pages edit records by their id. Two that were made on two PCs may share one. */
function withOwnIds(items: readonly unknown[]) {
  const ids = new Set<string>();
  return items.map(item => {
    const id = own(item, 'id');
    if (!isText(id)) return item;
    let free = id;
    while (ids.has(free)) free += '_';
    ids.add(free);
    return free === id ? item : { ...(item as Members), id: free };
  });
}

/** The value that these parts make. `like`: one of its kind. */
export function fromParts(parts: Parts, like: unknown): unknown {
  if (isList(like)) return withOwnIds([...parts.values()]);
  if (isText(like)) return [...parts.values()].join(like.includes('\n') ? '\n' : ', ');
  return Object.fromEntries(parts);
}

/** Tells part by part whether a value is still the same: a list's in their order, a section's by their names. */
export type Digest = string | [name: string, part: Digest][] | { [name: string]: Digest };

export const digestFrom = (parts: [string, Digest][], isOfEntries: boolean): Digest =>
  isOfEntries ? parts : Object.fromEntries(parts.toSorted(([a], [b]) => (a < b ? -1 : 1)));

export const placeOf = (place: string, name: string, isEntry: boolean) =>
  isEntry ? `${place}[]` : `${place}.${name}`;

export function digestOf(value: unknown, place: string): Digest {
  const parts = partsOf(value, place);
  if (!parts) return stableHash(value).slice(0, 12);
  const isOfEntries = hasEntries(value, place);
  const digests = [...parts].map(([name, part]): [string, Digest] => [
    name,
    digestOf(part, placeOf(place, name, isOfEntries)),
  ]);
  return digestFrom(digests, isOfEntries);
}

export const partsIn = (digest: Digest | undefined): Map<string, Digest> =>
  new Map(isList(digest) ? digest : isObject(digest) ? Object.entries(digest) : []);
const hasParts = (digest: Digest | undefined) => isList(digest) || isObject(digest);
export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** With those of the defaults for members that it lacks: nobody has set them. */
export function filled(digest: Digest | undefined, defaults: Digest): Digest {
  if (digest === undefined) return defaults;
  if (!isObject(digest) || !isObject(defaults)) return digest;
  const members = Object.entries(defaults).map(([name, unset]): [string, Digest] => [
    name,
    filled(own(digest, name) as Digest | undefined, unset),
  ]);
  return digestFrom(Object.entries({ ...digest, ...Object.fromEntries(members) }), false);
}

/**
 * The path of each part that differs, and what it was before. A list whose entries came, went or were moved counts
 * too, with the names that it had.
 */
export function differences(
  before: Digest | undefined,
  after: Digest | undefined,
  path: string,
): [path: string, before: Digest | string[] | undefined][] {
  if (isSame(before, after)) return [];
  if (!hasParts(before) || !hasParts(after)) return [[path, before]];
  const [old, next] = [partsIn(before), partsIn(after)];
  const names = [...old.keys()];
  const isMoved = isList(after) && !isSame(names, [...next.keys()]);
  const inner = [...new Set([...names, ...next.keys()])].flatMap(name =>
    differences(old.get(name), next.get(name), `${path}/${name}`),
  );
  return isMoved ? [[path, names], ...inner] : inner;
}
