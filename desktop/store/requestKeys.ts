import { KEY_ID } from '#shared/keyId.ts';
import { quotedPages } from '#shared/quotedPage.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import { isObject, isText, type Members, toText } from '#shared/settings/rules.ts';
import { namesHost } from '../lib/viewersWords.ts';
import { isSecretText } from './secretNames.ts';

/** The lists whose items ask web addresses: the steps of an action, and the older webhooks. */
const LISTS = ['events', 'actions'];
const TEXTS = ['url', 'headers', 'body'];

const isRequest = (value: unknown, name: string, parent: string): value is Members =>
  name === '' && LISTS.includes(parent) && isObject(value);
const isReply = (value: unknown, name: string, parent: string): value is string =>
  (name === 'response' || parent === 'messages') && isText(value);

function changePages(reply: string, change: (address: string, index: number) => string) {
  let changed = '';
  let end = 0;
  for (const [index, { start, lead, address }] of quotedPages(reply).entries()) {
    changed += reply.slice(end, start) + lead + change(address, index);
    end = start + lead.length + address.length;
  }
  return changed + reply.slice(end);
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
const maskKeys: ChangeText = (text, member) => replaceKeys(text, member, key => key && SECRET_MASK);
export const withoutKeys = (text: string, member = 'url') => replaceKeys(text, member, () => '');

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
  changeText(value, name, parent, withoutKeys);

/** Changes the texts of a request in which keys may stand. What stays as it was stays in its form too. */
export function changeTexts(request: Members, change: ChangeText): Members {
  const changed = TEXTS.flatMap(name => {
    const text = textOf(request[name]);
    const next = isText(text) ? change(text, name) : text;
    return next === text ? [] : [[name, next] as const];
  });
  return changed.length === 0 ? request : { ...request, ...Object.fromEntries(changed) };
}

/** By its place, a key is told apart from the others of its request. */
export const changeKeys = (request: Members, change: ChangeKey): Members =>
  changeTexts(request, (text, name) =>
    replaceKeys(text, name, (key, place) => change(key, `${name} ${place}`)),
  );

const startOf = (address: string) => /^(?:\w+:\/\/)?[^/?#\\]*/.exec(address)![0];

/** Whom a request asks. A host may be a token, such as "{var.lamp}". */
function siteOf({ url }: Members): string {
  const address = toText(url).replace(KEY_ID, '');
  const { origin, username, password, host } = URL.parse(address) ?? {};
  if (origin && !/\{|%7b/i.test(`${username}${password}${host}`)) return origin;
  // Of "https://{@lamp.test/}evil.test", another website is left once the token is filled in.
  const isTorn = startOf(address)
    .replace(/\{[^{}]*\}/g, '')
    .includes('{');
  return isTorn ? address : startOf(withoutKeys(address));
}

/**
 * Who gets the keys of a request, and nobody else. What else has an address, such as a link that is posted, shows it to
 * others: no request's key may end up there.
 */
export const userOf = (request: Members) =>
  (['http', undefined].includes(request.type as string) ? '' : `${toText(request.type)} `) + siteOf(request);

const VARIABLE = /\{\s*var\.([^{}"]*)\}/g;

/** The variables that say which website gets the keys of a request. */
export function hostVariables(request: Members): string[] {
  let holdsKey = false;
  changeKeys(request, key => {
    holdsKey ||= key !== '';
    return key;
  });
  const address = toText(request.url);
  /** A first variable holds the beginning of the address, unless only "http". */
  const namedBefore = (index: number) =>
    namesHost(
      address
        .slice(0, index)
        .replace(/^\s*\{\s*var\.[^{}]*\}(?!:[\\/]|[\\/]{2})/, 'https://x')
        .replace(/\{[^{}]*\}/g, 'x'),
    );
  return Array.from(address.matchAll(VARIABLE), ({ 1: name = '', index }) =>
    holdsKey && !namedBefore(index) ? name.trimEnd() : '',
  ).filter(Boolean);
}

type ChangeRequest = (request: Members, index: number) => Members;

/** A request, or each one that a reply quotes, as `change` answers it. Undefined for a member that is neither. */
export function changeRequest(value: unknown, name: string, parent: string, change: ChangeRequest) {
  if (isRequest(value, name, parent)) return change(value, 0);
  if (!isReply(value, name, parent)) return undefined;
  return changePages(value, (url, index) => toText(change({ url }, index).url));
}

function unmaskRequest(sent: Members, stored: Members): Members {
  const known = new Map<string, string>();
  if (userOf(sent) === userOf(stored)) {
    changeKeys(stored, (key, place) => {
      known.set(place, key);
      return key;
    });
  }
  const filled = changeKeys(sent, (key, place) => key.replace(SECRET_MASK, () => known.get(place) ?? ''));
  return changeTexts(filled, text => text.replaceAll(SECRET_MASK, ''));
}

/** Puts the stored keys back where a backup has the mask in their places. */
export function unmaskKeys<T>(sent: T, name: string, parent: string, stored: unknown): T {
  if (!isRequest(sent, name, parent) && !isReply(sent, name, parent)) return sent;
  if (!JSON.stringify(sent).includes(SECRET_MASK)) return sent;
  const requests: Members[] = [];
  changeRequest(stored, name, parent, request => {
    requests.push(request);
    return request;
  });
  return changeRequest(sent, name, parent, (request, index) =>
    unmaskRequest(request, requests[index] ?? {}),
  ) as T;
}
