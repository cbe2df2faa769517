// What is wrong with a translation, as far as a program can tell.
import { NAMES } from '../names.ts';
import { strangeLetter } from './letters.ts';
import type { Use } from './sources.ts';

/** One text, or one for each plural category of the language. */
export type Value = string | Record<string, string>;

const TWO = ['one', 'other'];
const FOUR = ['one', 'few', 'many', 'other'];
const FORMS: Record<string, readonly string[]> = {
  es: TWO,
  'pt-BR': TWO,
  de: TWO,
  fr: TWO,
  it: TWO,
  tr: TWO,
  pl: FOUR,
  ru: FOUR,
  ja: ['other'],
  ko: ['other'],
  'zh-TW': ['other'],
};
export const formsOf = (language: string) => FORMS[language] ?? TWO;
/** Whole millions have a form of their own there: "1 000 000 de jeux". No count of the app gets that far. */
const HAVE_MILLIONS = new Set(['es', 'pt-BR', 'fr', 'it']);

/** There "one" is the number 1 alone, so that a word may stand for it: "Found a bridge". */
const ONE_IS_ONE = new Set(['de', 'es', 'it', 'pl', 'tr']);

/** What stays as it is, by what it is called in the message. */
const KEPT: readonly [name: string, pattern: RegExp][] = [
  ['braces', /\{[^{}]*\}|[{}]/g],
  ['"**"', /\*\*/g],
  ['line breaks', /[\n\r]/g],
  ['arrows', /→/g],
  ['link targets', /\]\([^)]*\)/g],
  ['commands', /(?<![\p{L}\p{N}!])![a-z]+|(?<=^|\s)\/[a-z]+/giu],
  [
    'addresses',
    /\b(?:https?|wss?|rtmps?|srt):\/\/(?:[!#-~]*[\w/])?|\b[\w-]+\.(?:com|tv|app|gg|net|io|live|dev|org)\b/gi,
  ],
];

const ENDS: readonly [name: string, of: RegExp, kept: RegExp][] = [
  ['blank at the beginning', /^\s/, /^\s/],
  ['blank at the end', /\s$/, /\s$/],
  ['colon at the end', /:$/, /[:：]$/],
  ['full stop at the end', /[^.]\.$/, /[.。]$/],
];

/** A line may end at an ordinary blank, and "6" stands above "%" then. */
const TORN_UNIT =
  /[\d}] (?:%|ms|s|min|h|[KMGT]B|[KMG]o|[kM]bps|Mb\/s|k?Hz|fps|px|dk|sn|sa|мс|мин|ч|[КМГ]Б|[кМ]бит\/с)(?!['’\p{L}\p{N}])/u;

const found = (text: string, pattern: RegExp) =>
  [...text.matchAll(pattern)]
    .map(([match]) => match)
    .sort()
    .join(' ');

const hasOwnWords = (text: string) =>
  /\p{L}{2}/u.test(text.replace(/ \[[a-z-]+\]$|\{[^{}]*\}|https?:\S+/g, ' ').replace(NAMES, ' '));

function faultsOfText(language: string, key: string, text: unknown, form = 'other'): string[] {
  if (typeof text !== 'string' || !text.trim()) return ['is empty'];
  const english = key.replace(/ \[[a-z-]+\]$/, '');
  const mayNameOne = form === 'one' && ONE_IS_ONE.has(language);
  const counted = mayNameOne && !text.includes('{count}') ? english.replace('{count}', '') : english;
  const strange = strangeLetter(language, key, text);
  const torn = TORN_UNIT.exec(text)?.[0];
  return [
    ...KEPT.filter(([, pattern]) => found(counted, pattern) !== found(text, pattern)).map(
      ([name, pattern]) =>
        `has other ${name}: ${found(text, pattern) || 'none'} for ${found(counted, pattern) || 'none'}`,
    ),
    ...ENDS.filter(([, of, kept]) => of.test(english) && !kept.test(text)).map(
      ([name]) => `lost its ${name}`,
    ),
    ...(strange ? [`has a strange letter: ${strange}`] : []),
    ...(torn ? [`needs a no-break blank (U+00A0) in "${torn}"`] : []),
  ];
}

/**
 * `isKept`: that the English wording is right there was decided by somebody. `mayHaveMillions`: the website
 * counts further than the app.
 */
export function faultsOf(
  language: string,
  { key, one }: Use,
  value: Value | undefined,
  { isKept = false, mayHaveMillions = false } = {},
): string[] {
  if (value === undefined) return ['is missing'];
  if (typeof value === 'string') {
    if (one !== undefined) return [`is counted: it needs ${formsOf(language).join(', ')}`];
    const isSame = value === key && hasOwnWords(key) && !isKept;
    return [...faultsOfText(language, key, value), ...(isSame ? ['is still English'] : [])];
  }
  const forms = Object.keys(value);
  if (one === undefined) return ['isn’t counted: it needs one text'];
  const isExtra = (form: string) => form === 'many' && mayHaveMillions && HAVE_MILLIONS.has(language);
  if (forms.filter(form => !isExtra(form)).join() !== formsOf(language).join()) {
    return [`has the forms ${forms.join(', ')} instead of ${formsOf(language).join(', ')}`];
  }
  return forms.flatMap(form =>
    faultsOfText(language, key, value[form], form).map(fault => `${fault} (${form})`),
  );
}
