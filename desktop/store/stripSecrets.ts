import { isList, isObject, isText, type Members } from '#shared/settings/rules.ts';
import { orElse } from '../lib/guard.ts';
import { isSecretText } from './secrets.ts';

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

/** An address may hold a key as its user, in its query, or at the end of a Discord webhook. */
export const openAddress = (url: string) =>
  url
    .replace(/\/\/[^/?#]*@/, '//')
    .replace(/(\/api\/webhooks\/\d+\/)[\w-]+/, '$1')
    .replace(/([?&]([^=&#]+)=)[^&#]*/g, (whole, start: string, name: string) =>
      isSecretText(name, '') ? start : whole,
    );

function openJson(text: string, otherwise: string) {
  const read: unknown = orElse(null, () => JSON.parse(text));
  if (!isRecord(read)) return otherwise;
  const open = JSON.stringify(stripSecrets(read));
  return open === JSON.stringify(read) ? text : open;
}

/** The lists whose items ask web addresses: the steps of an action, and the older webhooks. */
const REQUESTS = ['events', 'actions'];

/** What a request sends is kept as text, inside which no key is found by its name. */
function openRequest(request: Members): Members {
  const { url, headers, body } = request;
  return {
    ...request,
    ...(isText(url) && { url: openAddress(url) }),
    ...(isText(headers) && { headers: openJson(headers, '{}') }),
    ...(isText(body) && { body: openJson(body, body) }),
  };
}

/** Puts the keys back into a request that still asks the same address. */
export function withRequestKeys(request: Members, current: unknown, parent: string): Members {
  if (!REQUESTS.includes(parent) || !isObject(current)) return request;
  const open = openRequest(current);
  if (request.url !== open.url) return request;
  return mapMembers(
    request,
    () => true,
    (value, name) => (isText(value) && value === open[name] ? current[name] : value),
  );
}

/** A deep copy without any secret. */
export function stripSecrets<T>(node: T, parent = ''): T {
  if (isList(node)) return node.map(item => stripSecrets(item, parent)) as T;
  if (!isObject(node)) return node;
  return mapMembers(
    REQUESTS.includes(parent) ? openRequest(node) : node,
    (value, name) => !isSecret(value, name, parent),
    (value, name) => stripSecrets(value, name),
  ) as T;
}
