import { isList, isObject, type Members } from '#shared/settings/rules.ts';

/** They hold a path, a host, a program or a key, wherever they stand. */
const NAMES = new Set([
  ...['path', 'paths', 'folder', 'dir', 'directory', 'location', 'filepath', 'savetofile'],
  ...['exe', 'command', 'args', 'host', 'port', 'webhook', 'webhooks', 'wsapi'],
  ...['apikey', 'ai', 'password', 'token'],
]);

/** Whether a member never leaves this PC. `parent` is the name of what holds it, for an item that of its list. */
export type StaysHere = (name: string, parent: string) => boolean;

/** What starts an action is a `command` too, and its web link is open to whoever knows the `secret`. */
export const staysHere: StaysHere = (name, parent) =>
  parent === 'params' ? name === 'secret' : NAMES.has(name.toLowerCase());

const LEVELS_MAX = 12;

/** A deep copy without what stays here, and without what is nested deeper than anything of ours. */
export function withoutOwn<T>(value: T, stays: StaysHere = staysHere, parent = '', levels = LEVELS_MAX): T {
  const fits = (inner: unknown) => levels > 1 || typeof inner !== 'object' || inner === null;
  if (isList(value)) {
    return value.filter(fits).map(item => withoutOwn(item, stays, parent, levels - 1)) as T;
  }
  if (!isObject(value)) return value;
  const left = Object.entries(value as Members).filter(
    ([name, inner]) => inner !== undefined && !stays(name, parent) && fits(inner),
  );
  return Object.fromEntries(
    left.map(([name, inner]) => [name, withoutOwn(inner, stays, name, levels - 1)]),
  ) as T;
}
