import { isText, membersOf } from '#shared/settings/rules.ts';

interface Sent {
  headers?: unknown;
  form?: unknown;
  json?: unknown;
}

const KEY_NAME = /(auth|authorization|key|token|secret|password|cookie|code)$/i;
/** A header may hold several, each behind its name. */
const BETWEEN = /[\s;,"]+|=(?=[^=])/;
/** Shorter ones open nothing, and may be words that the service needs to say why. */
const KEY_MIN = 12;

/**
 * What a service says of a request that it refused, without the keys that were sent along: some quote them, and their
 * words reach pages and the log.
 */
export function withoutQuotedKeys(said: string, address: string, { headers, form, json }: Sent): string {
  const sent = [
    ...(URL.parse(address)?.searchParams ?? []),
    ...[headers, form, json].flatMap(part => Object.entries(membersOf(part))),
  ];
  const keys = sent
    .flatMap(([name, value]) => (isText(value) && KEY_NAME.test(name) ? value.split(BETWEEN) : []))
    .filter(key => key.length >= KEY_MIN);
  // In an address or a form they stand encoded.
  const written = keys.flatMap(key => [key, encodeURIComponent(key.toWellFormed())]);
  return written.reduce((text, key) => text.replaceAll(key, '…'), said);
}
