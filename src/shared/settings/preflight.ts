/** Programs that the stream depends on. The pre-stream check sees whether each one runs. */
import { asText, cut, isObject, list, newId, notFalse, toText } from './rules.ts';
import { section } from './schema.ts';

export interface RequiredApp {
  id: string;
  name: string;
  exe: string;
  path: string;
  reason: string;
  enabled: boolean;
}

/**
 * `value || ''` comes first because `toText` would write a 0 or false out as "0" or "false".
 */
const line = (value: unknown, max: number) => cut(toText(value || '').trim(), max);

/**
 * The exe stands in for a blank name; an entry with neither is dropped.
 */
function requiredApp(value: unknown): RequiredApp | undefined {
  if (!isObject(value)) return undefined;
  const exe = line(value.exe, 260);
  const name = line(value.name, 100) || exe;
  if (!name) return undefined;
  return {
    id: asText(60)(value.id) || newId('app_'),
    name,
    exe,
    path: line(value.path, 1000),
    reason: asText(200)(value.reason),
    enabled: notFalse(value.enabled),
  };
}

/**
 * The cut to 50 comes before the refusals, so a dropped entry among the first 50 still uses up a
 * place.
 */
export const requiredApps = list(50, requiredApp);
export const preflight = section({ requiredApps });
