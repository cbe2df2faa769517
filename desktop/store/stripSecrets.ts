import { isList, isObject, type Members } from '#shared/settings/rules.ts';
import { maskText } from './requestKeys.ts';
import { isSecretText } from './secretNames.ts';

export const isRecord = (value: unknown) => isObject(value) || isList(value);
export const isSecret = (value: unknown, name: string, parent: string) =>
  !isRecord(value) && isSecretText(name, parent);

export const mapMembers = (
  record: Members,
  keep: (value: unknown, name: string) => boolean,
  change = (value: unknown, _name: string) => value,
): Members =>
  Object.fromEntries(
    Object.entries(record)
      .filter(([name, value]) => keep(value, name))
      .map(([name, value]) => [name, change(value, name)]),
  );

/** A deep copy without any secret. The keys of web requests leave their mask, for which this PC has them again. */
export function stripSecrets<T>(node: T, parent = ''): T {
  // Such as the messages of a timer, which may quote a web page.
  if (isList(node)) return node.map(item => maskText(item, '', parent) ?? stripSecrets(item, parent)) as T;
  if (!isObject(node)) return node;
  return mapMembers(
    node,
    (value, name) => !isSecret(value, name, parent),
    (value, name) => maskText(value, name, parent) ?? stripSecrets(value, name),
  ) as T;
}
