import { isList, isObject, type Members } from '#shared/settings/rules.ts';

/**
 * The next value, made of the old one wherever the two are alike. Every save sends the whole settings again: what is
 * drawn from a part that didn't change must not notice.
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
