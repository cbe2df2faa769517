import { SECRET_MASK } from '#shared/secretMask.ts';
import { isObject, isText, type Members, toText } from '#shared/settings/rules.ts';
import { isSecretText } from './secretNames.ts';

/** The lists whose items ask web addresses: the steps of an action, and the older webhooks. */
const LISTS = ['events', 'actions'];
const TEXTS = ['url', 'headers', 'body'];

/** What a request sends is kept as text, inside which no key is found by its member's name. */
export const isRequestText = (name: string, parent: string) => LISTS.includes(parent) && TEXTS.includes(name);
export const isRequest = (value: unknown, name: string, parent: string): value is Members =>
  name === '' && LISTS.includes(parent) && isObject(value);

const upTo = (ends: string) => String.raw`(?<key>(?:${SECRET_MASK}|[^\s"${ends}])*)`;
const NAME = String.raw`(?<name>[^\s"=&#\\]+)`;
/** Where keys stand: before the host, in the path, in a query or a form, and in JSON. */
const KEYS = [
  String.raw`(?<lead>https?://(?:[^\s"/\\?#@:]*:)?)${upTo(String.raw`/\\?#@`)}(?=@)`,
  String.raw`(?<lead>/api/webhooks/\d+/|/key/|[?&]key=)${upTo('/?&#')}`,
  `(?<lead>(?:^|[?&])${NAME}=)${upTo('&#')}`,
  String.raw`(?<lead>"${NAME}"\s*:\s*"(?:(?:Basic|Bearer|Bot) )?)(?<key>(?:\\.|[^"\\])*)`,
].map(pattern => new RegExp(pattern, 'gi'));
/** It names a key that is kept elsewhere. */
const TOKEN = /^\{[\w.]*\}$/;

/** `place` tells the keys of one text apart. */
type ChangeKey = (key: string, place: string) => string;

export function replaceKeys(text: string, change: ChangeKey): string {
  const places = new Set<string>();
  const replace = (whole: string, ...found: unknown[]) => {
    const { lead = '', name, key = '' } = found.at(-1) as Record<string, string | undefined>;
    if ((name && !isSecretText(name, '')) || TOKEN.test(key)) return whole;
    let place = (name ?? lead).toLowerCase();
    while (places.has(place)) place += '+';
    places.add(place);
    return lead + change(key, place);
  };
  return KEYS.reduce((changed, pattern) => changed.replace(pattern, replace), text);
}

export const withoutKeys = (text: string) => replaceKeys(text, () => '');
export const holdsKey = (text: string) => withoutKeys(text) !== text;

/** Headers may also have been stored as members. */
const textOf = (value: unknown) => (isObject(value) ? JSON.stringify(value) : value);

export function maskKeys(value: unknown) {
  const text = textOf(value);
  return isText(text) ? replaceKeys(text, key => key && SECRET_MASK) : undefined;
}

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

/** Puts the keys where the mask stands for them, and with `all` also where none stands. */
export function withKeys(request: Members, known: Keys, { all = false } = {}): Members {
  const sent = keysOf(request);
  const unused = [...known.keys()].filter(place => !sent.has(place));
  /** Of the same text, when the name before the key was edited. */
  const renamed = (place: string) => unused.findLast(other => other.split(' ')[0] === place.split(' ')[0]);
  const filled = changeKeys(request, (key, place) => {
    if (!(key.includes(SECRET_MASK) || (all && key === ''))) return key;
    const stored = known.get(known.has(place) ? place : (renamed(place) ?? '')) ?? '';
    return key ? key.replace(SECRET_MASK, () => stored) : stored;
  });
  const members = Object.entries(filled).map(([name, value]) => [
    name,
    TEXTS.includes(name) && isText(value) ? value.replaceAll(SECRET_MASK, '') : value,
  ]);
  return Object.fromEntries(members);
}
