import { SECRET_MASK } from '#shared/secretMask.ts';
import { isObject, isText, type Members, toText } from '#shared/settings/rules.ts';
import { isSecretText } from './secretNames.ts';

/** The lists whose items ask web addresses: the steps of an action, and the older webhooks. */
const LISTS = ['events', 'actions'];
const TEXTS = ['url', 'headers', 'body'];
/** A web page that the bot quotes in a reply or in a timer's message. Other bots have tokens in its address. */
const PAGE = /(\$\(\s*(?:urlfetch|customapi)\s)((?:\([^()]*\)|[^)])*)/gi;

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
const isKeyName = (name: string) =>
  isSecretText(name, '') || /^(auth|code|sig|signature|.*[-_]key)$/i.test(name);
/** Names a key that is kept elsewhere, or what the action was started with. */
const TOKEN = String.raw`\{[\w.]*\}`;
const ONE_TOKEN = new RegExp(`^${TOKEN}$`);
const NO_WORD = new RegExp(`${TOKEN}|%[0-9a-f]{2}|[^\\p{L}\\p{N}]+`, 'giu');
const HARMLESS_HEADER = /^(accept(-.+)?|cache-control|content-.+|user-agent)$/i;

/** Words and small numbers, as in "scene=living-room&brightness=80". No key looks like that. */
const isPlain = (value: string) =>
  !value.includes(SECRET_MASK) && value.split(NO_WORD).every(word => /^(?:\p{L}{0,14}|\d{0,5})$/u.test(word));

/** Services name their keys as they like: a header or the end of an address holds one until it looks harmless. */
function isKey(key: string, name: string, member: string) {
  if (ONE_TOKEN.test(key)) return false;
  if (isKeyName(name)) return true;
  return (member === 'headers' && !HARMLESS_HEADER.test(name)) || (member === 'url' && !isPlain(key));
}

/** `place` tells the keys of one text apart. */
type ChangeKey = (key: string, place: string) => string;

/** `member` is the text's name in the request. */
function replaceKeys(text: string, member: string, change: ChangeKey): string {
  const counts = new Map<string, number>();
  const replace = (whole: string, ...found: unknown[]) => {
    const { lead = '', name, key = '' } = found.at(-1) as Record<string, string | undefined>;
    if (name === undefined ? ONE_TOKEN.test(key) : !isKey(key, name, member)) return whole;
    const place = (name ?? lead).toLowerCase();
    const count = (counts.get(place) ?? 0) + 1;
    counts.set(place, count);
    return lead + change(key, `${place} ${count}`);
  };
  return KEYS.reduce((changed, pattern) => changed.replace(pattern, replace), text);
}

type ChangeText = (text: string, member: string) => string;
const emptyKeys: ChangeText = (text, member) => replaceKeys(text, member, () => '');
const maskKeys: ChangeText = (text, member) => replaceKeys(text, member, key => key && SECRET_MASK);
export const withoutKeys = (address: string) => emptyKeys(address, 'url');

/** Headers may also have been stored as members. */
const textOf = (value: unknown) => (isObject(value) ? JSON.stringify(value) : value);

/**
 * What a web request sends is kept as text, inside which no key is found by its member's name. Undefined for a member
 * that is no such text.
 */
function changeText(value: unknown, name: string, parent: string, change: ChangeText) {
  if (isReply(value, name, parent)) return changePages(value, address => change(address, 'url'));
  const text = LISTS.includes(parent) && TEXTS.includes(name) ? textOf(value) : undefined;
  return isText(text) ? change(text, name) : undefined;
}
export const maskText = (value: unknown, name: string, parent: string) =>
  changeText(value, name, parent, maskKeys);
export const openText = (value: unknown, name: string, parent: string) =>
  changeText(value, name, parent, emptyKeys);

export const hasMask = (request: Members) =>
  TEXTS.some(name => isText(request[name]) && request[name].includes(SECRET_MASK));

function changeKeys(request: Members, change: ChangeKey): Members {
  const texts = TEXTS.map(name => [name, textOf(request[name])] as const).filter(([, text]) => isText(text));
  const changed = texts.map(([name, text]) => [
    name,
    replaceKeys(text as string, name, (key, place) => change(key, `${name} ${place}`)),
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

/** A request that a page edits, with the keys of the stored one. They are for the host that they were saved for. */
export const withStoredKeys = <Request extends object>(sent: Request, stored: Members | undefined): Request =>
  withKeys(
    sent as Members,
    stored && hostOf(stored) === hostOf(sent as Members) ? keysOf(stored) : new Map(),
  ) as Request;
