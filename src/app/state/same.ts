import { isList, isObject, type Members } from '#shared/settings/rules.ts';

/**
 * The next value, made of the old one wherever the two are alike. Every save sends the whole settings again, with
 * megabytes of sounds: what is drawn from a part that didn't change must not notice.
 */
export function keepSame<Value>(old: unknown, next: Value): Value {
  if (isList(old) && isList(next)) {
    const items = next.map((item, index) => keepSame(old[index], item));
    const same = items.length === old.length && items.every((item, index) => item === old[index]);
    return (same ? old : items) as Value;
  }
  if (isObject(old) && isObject(next)) {
    const names = Object.keys(next);
    const members: Members = Object.fromEntries(names.map(name => [name, keepSame(old[name], next[name])]));
    const same = names.length === Object.keys(old).length && names.every(name => members[name] === old[name]);
    return (same ? old : members) as Value;
  }
  return next;
}

export const isSame = (one: unknown, other: unknown) => keepSame(one, other) === one;

/** The value at the end of a path such as ["nativeTts", "userVoices"]. */
export const at = (holder: unknown, path: readonly string[]): unknown =>
  path.reduce<unknown>((node, name) => (isObject(node) ? node[name] : undefined), holder);

/** A copy with another value at the end of the path. What stands in the way and holds nothing is replaced. */
export function put<Holder>(holder: Holder, [name, ...rest]: readonly string[], value: unknown): Holder {
  if (name === undefined) return value as Holder;
  const members: Members = isObject(holder) ? holder : {};
  return { ...members, [name]: put(members[name], rest, value) } as Holder;
}
