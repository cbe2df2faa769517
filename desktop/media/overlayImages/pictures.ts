import { createHash } from 'node:crypto';

const PREFIX = '/api/overlay-images/';

export const MIME = {
  png: 'image/png',
  jpg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  svg: 'image/svg+xml',
  bmp: 'image/bmp',
  ico: 'image/x-icon',
  avif: 'image/avif',
} as const;
export type Kind = keyof typeof MIME;

const NAME = `[0-9a-f]{16}\\.(?:${Object.keys(MIME).join('|')})`;
export const NAME_RE = new RegExp(`^${NAME}$`);
const ADDRESSES = new RegExp(`${PREFIX}(${NAME})`, 'g');
export const kindOfName = (name: string) => name.slice(name.indexOf('.') + 1) as Kind;

/** Shorter ones, such as an icon, stay in the settings. */
const MIN_CHARS = 4096;
const MAX_DEPTH = 16;
const DATA_ADDRESS = /^data:image\/[a-z0-9.+-]+(?:;[a-z0-9=._+-]+)*;base64,/i;

const startsWith = (bytes: Buffer, at: number, text: string) =>
  bytes.toString('latin1', at, at + text.length) === text;

function isSvg(bytes: Buffer) {
  const start = bytes
    .toString('utf8', 0, 1024)
    .replace(/^\uFEFF/, '')
    .trimStart();
  return /^<(\?xml|svg|!--|!doctype svg)/i.test(start) && /<svg[\s>]/i.test(bytes.toString('utf8', 0, 4096));
}

/** What the bytes really are: a data address may claim anything. */
export function kindOf(bytes: Buffer): Kind | null {
  if (bytes.length < 4) return null;
  if (startsWith(bytes, 0, '\x89PNG')) return 'png';
  if (startsWith(bytes, 0, '\xFF\xD8\xFF')) return 'jpg';
  if (startsWith(bytes, 0, 'GIF8')) return 'gif';
  if (startsWith(bytes, 0, 'RIFF') && startsWith(bytes, 8, 'WEBP')) return 'webp';
  if (startsWith(bytes, 4, 'ftypavif')) return 'avif';
  if (startsWith(bytes, 0, 'BM')) return 'bmp';
  if (startsWith(bytes, 0, '\0\0\x01\0')) return 'ico';
  return isSvg(bytes) ? 'svg' : null;
}

/** Both this app and the service's website name a picture by its contents, without asking each other. */
export const nameOf = (bytes: Buffer, kind: Kind) =>
  `${createHash('sha1').update(bytes).digest('hex').slice(0, 16)}.${kind}`;

/** The picture inside a data address that is worth a file of its own. */
function parse(text: string): { bytes: Buffer; name: string } | null {
  if (text.length < MIN_CHARS || !DATA_ADDRESS.test(text)) return null;
  const bytes = Buffer.from(text.slice(text.indexOf(',') + 1), 'base64');
  const kind = kindOf(bytes);
  return kind && { bytes, name: nameOf(bytes, kind) };
}

/** The stored name that an address points at. */
function nameIn(text: string): string | null {
  if (!text.startsWith(PREFIX)) return null;
  const name = text.slice(PREFIX.length).replace(/[?#].*$/s, '');
  return NAME_RE.test(name) ? name : null;
}

/** Every picture that a text of any kind names, such as a whole file that needn't be parsed. */
export const namesIn = (text: string): string[] => [...text.matchAll(ADDRESSES)].map(([, name]) => name!);

/** Passes every text through `change`. What stays as it was stays the same object, so that callers can tell. */
function walk<T>(value: T, change: (text: string) => string, depth = 0): T {
  if (typeof value === 'string') return change(value) as T;
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return value;

  let copy: T | null = null;
  for (const key of Object.keys(value) as (keyof T)[]) {
    const next = walk(value[key], change, depth + 1);
    if (next === value[key]) continue;
    copy ??= (Array.isArray(value) ? [...value] : { ...value }) as T;
    copy[key] = next;
  }
  return copy ?? value;
}

/** Swaps big pictures for their addresses. One that `save` can't keep stays inside, so that none is lost. */
export const extract = <T>(value: T, save: (bytes: Buffer, name: string) => boolean = () => true): T =>
  walk(value, text => {
    const picture = parse(text);
    return picture && save(picture.bytes, picture.name) ? PREFIX + picture.name : text;
  });

/** Puts the pictures back inside; the address of a missing one stays. */
export const expand = <T>(value: T, read: (name: string) => Buffer | null): T =>
  walk(value, text => {
    const name = nameIn(text);
    const bytes = name && read(name);
    return bytes ? `data:${MIME[kindOfName(name)]};base64,${bytes.toString('base64')}` : text;
  });

/** Every stored picture that the value points at. */
export function refs(value: unknown, names = new Set<string>()): Set<string> {
  walk(value, text => {
    const name = nameIn(text);
    if (name) names.add(name);
    return text;
  });
  return names;
}
