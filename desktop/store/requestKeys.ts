import { SECRET_MASK } from '#shared/secretMask.ts';
import { isObject, isText, type Members, toText } from '#shared/settings/rules.ts';
import { isSecretText } from './secretNames.ts';

/** The lists whose items ask web addresses: the steps of an action, and the older webhooks. */
const LISTS = ['events', 'actions'];
const TEXTS = ['url', 'headers', 'body'];
/** A web page that the bot quotes in a reply or in a timer's message. */
const PAGE = /(\$\(\s*(?:urlfetch|customapi)\s)([^)]*)/gi;

export const isRequest = (value: unknown, name: string, parent: string): value is Members =>
  name === '' && LISTS.includes(parent) && isObject(value);
export const isReply = (value: unknown, name: string, parent: string): value is string =>
  (name === 'response' || parent === 'messages') && isText(value);

export function changePages(reply: string, change: (address: string, index: number) => string) {
  let index = 0;
  return reply.replace(PAGE, (_, lead: string, address: string) => lead + change(address, index++));
}

const upTo = (ends: string) => String.raw`(?<key>(?:${SECRET_MASK}|[^\s"${ends}])*)`;
const NAME = String.raw`(?<name>[^\s"=&#/?\\]+)`;
/** What services that take their key as a part of the path have in front of it. */
const IN_PATH = [
  String.raw`/api/(?:v\d+/)?webhooks/\d+/`,
  '/api/webhook/',
  String.raw`hooks\.slack\.com/services/\w+/\w+/`,
  String.raw`/hooks/catch/\d+/`,
  '/with/key/',
  String.raw`/bot\d+:`,
].join('|');
/** Where keys stand: before the host, in the path, in a query or a form, and in JSON. */
const KEYS = [
  String.raw`(?<lead>https?://(?:[^\s"/\\?#@:]*:)?)${upTo(String.raw`/\\?#@`)}(?=@)`,
  `(?<lead>${IN_PATH}|[?&]key=)${upTo('/?&#')}`,
  `(?<lead>(?:^|[?&])${NAME}=)${upTo('&#')}`,
  String.raw`(?<lead>"${NAME}"\s*:\s*"(?:(?:Basic|Bearer|Bot) )?)(?<key>(?:\\.|[^"\\])*)`,
].map(pattern => new RegExp(pattern, 'gi'));
const isKeyName = (name: string) => isSecretText(name, '') || /^(auth|sig|signature|.*[-_]key)$/i.test(name);
/** It names a key that is kept elsewhere. */
const TOKEN = /^\{[\w.]*\}$/;

/** `place` tells the keys of one text apart. */
type ChangeKey = (key: string, place: string) => string;

function replaceKeys(text: string, change: ChangeKey): string {
  const counts = new Map<string, number>();
  const replace = (whole: string, ...found: unknown[]) => {
    const { lead = '', name, key = '' } = found.at(-1) as Record<string, string | undefined>;
    if ((name && !isKeyName(name)) || TOKEN.test(key)) return whole;
    const place = (name ?? lead).toLowerCase();
    const count = (counts.get(place) ?? 0) + 1;
    counts.set(place, count);
    return lead + change(key, `${place} ${count}`);
  };
  return KEYS.reduce((changed, pattern) => changed.replace(pattern, replace), text);
}

export const withoutKeys = (text: string) => replaceKeys(text, () => '');
const maskKeys = (text: string) => replaceKeys(text, key => key && SECRET_MASK);

/** Headers may also have been stored as members. */
const textOf = (value: unknown) => (isObject(value) ? JSON.stringify(value) : value);

/**
 * What a web request sends is kept as text, inside which no key is found by its member's name. Undefined for a member
 * that is no such text.
 */
function changeText(value: unknown, name: string, parent: string, change: (text: string) => string) {
  if (isReply(value, name, parent)) return changePages(value, change);
  const text = LISTS.includes(parent) && TEXTS.includes(name) ? textOf(value) : undefined;
  return isText(text) ? change(text) : undefined;
}
export const maskText = (value: unknown, name: string, parent: string) =>
  changeText(value, name, parent, maskKeys);
export const openText = (value: unknown, name: string, parent: string) =>
  changeText(value, name, parent, withoutKeys);

export const hasMask = (request: Members) =>
  TEXTS.some(name => isText(request[name]) && request[name].includes(SECRET_MASK));

function changeKeys(request: Members, change: ChangeKey): Members {
  const texts = TEXTS.map(name => [name, textOf(request[name])] as const).filter(([, text]) => isText(text));
  const changed = texts.map(([name, text]) => [
    name,
    replaceKeys(text as string, (key, place) => change(key, `${name} ${place}`)),
  ]);
  return { ...request, ...Object.fromEntries(changed) };
}

/** The keys of a request by their places. */
export type Keys = ReadonlyMap<string, string>;

export function keysOf(request: Members): Keys {
  const keys = new Map<string, string>();
  changeKeys(request, (key, place) => {
    keys.set(place, key);
    return key;
  });
  return keys;
}

/** Whom a request asks: its keys are for nobody else. */
export function hostOf({ url }: Members): string {
  const address = withoutKeys(toText(url));
  return URL.parse(address)?.origin ?? address;
}

/** Puts the keys back where the mask stands for them. */
export function withKeys(request: Members, known: Keys): Members {
  const sent = keysOf(request);
  const unused = [...known.keys()].filter(place => !sent.has(place));
  /** Of the same text, when the name before the key was edited. */
  const renamed = (place: string) => unused.findLast(other => other.split(' ')[0] === place.split(' ')[0]);
  const filled = changeKeys(request, (key, place) =>
    key.replace(SECRET_MASK, () => known.get(known.has(place) ? place : (renamed(place) ?? '')) ?? ''),
  );
  const members = Object.entries(filled).map(([name, value]) => [
    name,
    TEXTS.includes(name) && isText(value) ? value.replaceAll(SECRET_MASK, '') : value,
  ]);
  return Object.fromEntries(members);
}
