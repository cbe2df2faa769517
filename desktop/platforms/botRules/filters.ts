import { msg } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';
import { listedWord } from '#shared/wordLists.ts';
import { isShouting } from './capitals.ts';
import { hasForeignLink } from './links.ts';
import { TYPED_FACES } from './typedFaces.ts';

export type AutoModSettings = Settings['sendaroBot']['autoMod'];

/** What each rule is called in warnings and in the log. */
export const RULE_LABEL = {
  links: msg('links'),
  words: msg('banned words'),
  caps: msg('excessive caps'),
  symbols: msg('excessive symbols'),
  ascii: msg('ASCII spam'),
  length: msg('long messages'),
  spam: msg('spam'),
  repeat: msg('repeated messages'),
  ai: msg('AI moderation'),
} as const;
export type ModRule = keyof typeof RULE_LABEL;

const countOf = (text: string, pattern: RegExp) => text.match(pattern)?.length ?? 0;

/**
 * Each symbol counts once, also "(´・ω・`)", the blanks between them never. An emoji is longer than a letter, unless all
 * are symbols. Few of them are what many lines end with, such as "bro...".
 */
function isSymbols(typed: string, { minLength, percent }: AutoModSettings['blockSymbols']) {
  const text = typed.replace(TYPED_FACES, '☺');
  const length = text.replace(/\s/g, '').length;
  const symbols = countOf(text, /[^\p{L}\p{N}\p{M}_\s]/gu);
  const isAll = !/[\p{L}\p{N}_]/u.test(text);
  return symbols >= minLength && (isAll || symbols * 100 >= length * percent);
}

/** Boxes, blocks, shapes and braille, of which pictures are drawn. */
const isDrawing = (text: string, { minChars }: AutoModSettings['blockAscii']) =>
  countOf(text, /[\u2500-\u25ff\u2800-\u28ff]/g) >= minChars;

/** One character so many times in a row. */
const isStretched = (text: string, { maxRepeat }: AutoModSettings['blockSpam']) =>
  new RegExp(`(.)\\1{${maxRepeat - 1}}`).test(text);

interface Line {
  text: string;
  /** The same without emotes: their names are in capitals, and nobody sees them. */
  typed: string;
  /** The viewer's last line said the same. */
  isRepeat: boolean;
  /** Asked only when it matters, since a permit is used up by it. */
  mayLink(): boolean;
}

type Filter = Exclude<
  keyof AutoModSettings,
  'enabled' | 'platforms' | 'permitRole' | 'permitSeconds' | 'warn' | 'escalation' | 'ai'
>;

/** In this order; the first one that trips is the one that counts. */
export const FILTERS: readonly [
  setting: Filter,
  rule: ModRule,
  trips: (line: Line, autoMod: AutoModSettings) => boolean,
][] = [
  [
    'blockLinks',
    'links',
    (line, { blockLinks }) => hasForeignLink(line.text, blockLinks.allowed) && !line.mayLink(),
  ],
  ['blockWords', 'words', ({ text }, { blockWords }) => listedWord(blockWords.words, text) !== undefined],
  ['blockCaps', 'caps', ({ typed }, { blockCaps }) => isShouting(typed, blockCaps)],
  ['blockSymbols', 'symbols', ({ typed }, { blockSymbols }) => isSymbols(typed, blockSymbols)],
  ['blockAscii', 'ascii', ({ text }, { blockAscii }) => isDrawing(text, blockAscii)],
  ['maxLength', 'length', ({ text }, { maxLength }) => text.length > maxLength.max],
  ['blockSpam', 'spam', ({ text }, { blockSpam }) => isStretched(text, blockSpam)],
  ['blockRepeat', 'repeat', ({ isRepeat }) => isRepeat],
];
