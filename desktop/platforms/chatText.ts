import { KICK_EMOTE } from '#shared/platforms/kickEmotes.ts';
import type { ChatFragment } from '#shared/records.ts';
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { KICK_EMOTE_URL, TWITCH_EMOTE_URL } from './emotePictures.ts';

export interface IrcLine {
  tags: Record<string, string>;
  /** The source, without its colon. */
  prefix: string;
  nick: string;
  /** Upper case. */
  command: string;
  /** The trailing parameter, which may hold spaces, is the last one. */
  params: string[];
}

const NAME_COLORS = [
  '#FF0000',
  '#0000FF',
  '#008000',
  '#B22222',
  '#FF7F50',
  '#9ACD32',
  '#FF4500',
  '#2E8B57',
  '#DAA520',
  '#D2691E',
  '#5F9EA0',
  '#1E90FF',
  '#FF69B4',
  '#8A2BE2',
  '#00FF7F',
] as const;

/** The text before the first separator and the text after it, which is null without one. */
function cutAt(text: string, separator: string): [string, string | null] {
  const at = text.indexOf(separator);
  return at < 0 ? [text, null] : [text.slice(0, at), text.slice(at + separator.length)];
}

const ESCAPES: Record<string, string> = { s: ' ', ':': ';', r: '\r', n: '\n' };

export const unescapeTag = (value = '') =>
  value.replace(/\\(.?)/gsu, (_, escaped: string) => ESCAPES[escaped] ?? escaped);

function parseTags(text: string) {
  // Tag names come from outside: without a prototype none of them can reach a built-in member.
  const tags: Record<string, string> = Object.create(null);
  for (const item of text.split(';').filter(Boolean)) {
    const [key, value] = cutAt(item, '=');
    tags[key] = unescapeTag(value ?? '');
  }
  return tags;
}

/** One line of Twitch chat: "@tags :prefix COMMAND middle :trailing". Null without a command. */
export function parseIrcLine(line = ''): IrcLine | null {
  let rest = line.replace(/[\r\n]+$/, '');
  let tags: IrcLine['tags'] = Object.create(null);
  let prefix = '';
  if (rest.startsWith('@')) {
    const [text, after] = cutAt(rest.slice(1), ' ');
    if (after === null) return null;
    tags = parseTags(text);
    rest = after.replace(/^ +/, '');
  }
  if (rest.startsWith(':')) {
    const [text, after] = cutAt(rest.slice(1), ' ');
    prefix = text;
    rest = (after ?? '').replace(/^ +/, '');
  }

  const words: string[] = [];
  while (rest) {
    if (rest.startsWith(':') && words.length > 0) {
      words.push(rest.slice(1));
      break;
    }
    const [word, after] = cutAt(rest, ' ');
    if (word) words.push(word);
    rest = (after ?? '').replace(/^ +/, '');
  }
  const [command, ...params] = words;
  if (!command) return null;
  const bang = prefix.indexOf('!');
  return {
    tags,
    prefix,
    nick: bang > 0 ? prefix.slice(0, bang) : '',
    command: command.toUpperCase(),
    params,
  };
}

const START_OF_ACTION = '\u0001ACTION ';

/** Takes a "/me" message out of its wrapping. */
export function twitchAction(text = ''): { text: string; action: boolean } {
  if (!text.startsWith(START_OF_ACTION)) return { text, action: false };
  const inner = text.slice(START_OF_ACTION.length, text.endsWith('\u0001') ? -1 : undefined);
  return /[\r\n]/.test(inner) ? { text, action: false } : { text: inner, action: true };
}

/** "broadcaster/1,subscriber/12" */
export const twitchBadges = (tag = '') =>
  tag
    .split(',')
    .map(item => cutAt(item, '/'))
    .filter(([id]) => id)
    .map(([id, version]) => ({ id, version: version ?? '' }));

const emoteRanges = (tag: string) =>
  tag.split('/').flatMap(group => {
    const [id, ranges] = cutAt(group, ':');
    if (!id || ranges === null) return [];
    return ranges.split(',').flatMap(range => {
      const [, start, end] = /^(\d+)-(\d+)$/.exec(range) ?? [];
      return start === undefined ? [] : [{ id, start: Number(start), end: Number(end) }];
    });
  });

/** Cuts a text by its `emotes` tag, "id:start-end,start-end/id:start-end". */
export function twitchParts(text = '', emotes = '', size = '1.0'): ChatFragment[] {
  // Twitch counts whole characters, while an emoji is two units of a JavaScript text.
  const characters = [...text];
  const parts: ChatFragment[] = [];
  const addText = (from: number, to?: number) => {
    const piece = characters.slice(from, to).join('');
    if (piece) parts.push({ type: 'text', text: piece });
  };

  let cursor = 0;
  const ranges = emoteRanges(emotes).filter(({ start, end }) => end >= start && end < characters.length);
  for (const { id, start, end } of ranges.sort((a, b) => a.start - b.start)) {
    if (start < cursor) continue;
    addText(cursor, start);
    parts.push({
      type: 'emote',
      text: characters.slice(start, end + 1).join(''),
      url: TWITCH_EMOTE_URL(id, { size }),
    });
    cursor = end + 1;
  }
  addText(cursor);
  return parts;
}

/** Kick's emotes stand in the text. */
export function kickParts(text = ''): ChatFragment[] {
  const parts: ChatFragment[] = [];
  let cursor = 0;
  const addText = (to: number) => {
    if (to > cursor) parts.push({ type: 'text', text: text.slice(cursor, to) });
  };
  for (const { 0: token, 1: id = '', 2: name = '', index } of text.matchAll(KICK_EMOTE)) {
    addText(index);
    parts.push({ type: 'emote', text: name, url: KICK_EMOTE_URL(id) });
    cursor = index + token.length;
  }
  addText(text.length);
  return parts;
}

/** The text as people read it, emotes by their names. */
export const plainText = (parts: readonly ChatFragment[] = []) => parts.map(({ text }) => text).join('');

const CHEER = /^[a-z\d]*[a-z]([1-9]\d*)$/i;

/**
 * The words of a cheer, without the codes that paid for it, such as "Cheer500". Channels have codes of their own, which
 * bear any name: what tells them from "level50" is that together they are the bits.
 */
export function withoutCheers(text: string, bits: number): string {
  const words = text.split(/\s+/).filter(Boolean);
  const worth = (word: string) => Number(CHEER.exec(word)?.[1] ?? 0);
  const codes = new Set<number>();
  let left = bits;
  for (const at of [...words.keys()].sort((a, b) => worth(words[b]!) - worth(words[a]!))) {
    const value = worth(words[at]!);
    if (value === 0 || value > left) continue;
    codes.add(at);
    left -= value;
  }
  const isPaid = codes.size > 0 && left === 0;
  return isPaid ? words.filter((_, at) => !codes.has(at)).join(' ') : text.trim();
}

/** What somebody typed, without the pictures that the platform made of some of it, such as emotes and cheers. */
export const textWithoutEmotes = (message: Readonly<Record<string, unknown>>) =>
  withoutCheers(typedWords(message), toNumber(message.bits) || 0);

function typedWords({ text, fragments }: Readonly<Record<string, unknown>>): string {
  const parts = itemsOf(fragments);
  const words = parts.filter(part => own(part, 'type') !== 'emote');
  if (words.length === parts.length) return toText(text).trim();
  return words
    .map(part => toText(own(part, 'text')))
    .join('')
    .replace(/\s+/g, ' ')
    .trim();
}

/** A colour for a name that has none: always the same one. */
export function nameColor(name = ''): string {
  let hash = 0;
  for (const character of name) hash = (Math.imul(hash, 31) + character.codePointAt(0)!) >>> 0;
  return NAME_COLORS[hash % NAME_COLORS.length]!;
}
