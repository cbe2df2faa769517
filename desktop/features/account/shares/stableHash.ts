import { hash } from 'node:crypto';
import { isList, isObject } from '#shared/settings/rules.ts';

/** As JSON, whatever the order of the members. */
function stable(value: unknown): string {
  if (isList(value)) return `[${value.map(stable).join(',')}]`;
  if (!isObject(value)) return JSON.stringify(value) ?? 'null';
  const members = Object.keys(value)
    .sort()
    .map(name => `${JSON.stringify(name)}:${stable(value[name])}`);
  return `{${members.join(',')}}`;
}

/** Two values that say the same have the same one. */
export const stableHash = (value: unknown) => hash('sha1', stable(value));
