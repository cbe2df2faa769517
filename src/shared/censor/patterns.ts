/** How a word of the list becomes a pattern that also catches the usual ways around it. */
import type { CensorRule } from '../settings/censor.ts';

/**
 * What stands for a letter beside itself. Accented letters are listed, since taking a text apart into letters and
 * accents would move every position in it.
 */
const LOOKALIKES: Record<string, string> = {
  a: '@4àáâãäåāăąǎ',
  b: '8ƀƃ',
  c: 'çćĉċč',
  d: 'ďđð',
  e: '3èéêëēĕėęě',
  f: 'ƒ',
  g: '9ĝğġģ',
  h: 'ĥħ',
  i: '1!|ìíîïĩīĭįıİ',
  j: 'ĵ',
  k: 'ķ',
  l: '1!|ĺļľŀł',
  m: '',
  n: 'ñńņňŋ',
  o: '0òóôõöøōŏő',
  p: 'þ',
  q: '',
  r: 'ŕŗř',
  s: '5$śŝşšș',
  t: '7+ţťț',
  u: 'ùúûüũūŭůűų',
  v: '',
  w: 'ŵ',
  x: '',
  y: 'ýỳŷÿỹȳ',
  z: '2źżž',
};

/** Only words this long are also caught with one inner consonant missing. */
const OMISSION_MIN_LENGTH = 9;
/** Only words this long are also caught inside a word. */
const INSIDE_MIN_LENGTH = 4;
const ELISION_MIN_LENGTH = 5;

const ENDINGS = 'nesses ments ings ness ment able ible ies ers est ing es ed er en ly in'.split(' ');

/**
 * What a word is made of. Accented letters belong to it, or "hell" would be found in the Finnish "lähellä". Letters of
 * scripts that write without spaces don't.
 */
const IN_WORD = '[\\w\\u00c0-\\u00d6\\u00d8-\\u00f6\\u00f8-\\u024f]';
const inWord = new RegExp(IN_WORD);
export const isInWord = (unit: string) => inWord.test(unit);

const isLetter = (character: string | undefined) => character !== undefined && /^[a-z]$/i.test(character);
const isVowel = (character: string | undefined) => character !== undefined && /^[aeiouy]$/i.test(character);
const isConsonant = (character: string | undefined) => isLetter(character) && !isVowel(character);
const isBlank = (character: string) => /^\s$/.test(character);
const same = (a: string | undefined, b: string | undefined) => a?.toLowerCase() === b?.toLowerCase();

const escapeRegex = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&');
const lettersLike = (letter: string) => letter.toLowerCase() + LOOKALIKES[letter.toLowerCase()]!;
const classOf = (letter: string) => `[${lettersLike(letter)}]`;

/** A vowel between two consonants, which "fcking" leaves out. */
const isInnerVowel = (word: readonly string[], from: number, to = from + 1) =>
  from > 0 && to < word.length && isVowel(word[from]) && isConsonant(word[from - 1]) && isConsonant(word[to]);

/** The last s or y of a word with another one: endings begin with those. */
const isGuardedEnd = (word: readonly string[], at: number) =>
  at === word.length - 1 &&
  /[sy]/i.test(word[at]!) &&
  word.some((other, place) => place !== at && same(other, word[at]));

/** What stands for one letter, or for a run of the same one from `start` to `end`. */
function partOf(word: readonly string[], start: number, end: number, elision: boolean) {
  const character = word[start]!;
  if (isBlank(character)) return '';
  if (!isLetter(character)) return `${escapeRegex(character)}\\s*`;
  const letter = classOf(character);
  if (elision && isInnerVowel(word, start, end)) return `(?:${letter}+\\s*)?`;
  // "as" is not "ass".
  if (end - start > 1 && !isVowel(character)) return `(?:${letter}\\s*){${end - start},}`;
  // "assess" is not "asses", but "assesss" is.
  if (end - start === 1 && isGuardedEnd(word, start)) return `${letter}(?:${letter}{2,})?\\s*`;
  return `${letter}+\\s*`;
}

/**
 * The letters of a word, each stretched, spaced or replaced by what looks like it. Two runs of spaces never stand
 * side by side: long blanks would be split between them in every possible way.
 */
function buildFuzzyPattern(word: readonly string[], elision = true) {
  let pattern = '';
  for (let start = 0, end = 1; start < word.length; start = end, end++) {
    while (isLetter(word[start]) && same(word[end], word[start])) end++;
    pattern += partOf(word, start, end, elision);
  }
  return pattern.replace(/\\s\*$/, '');
}

const buildOmissionVariants = (word: readonly string[]) =>
  word.length < OMISSION_MIN_LENGTH
    ? []
    : word.flatMap((letter, at) =>
        at > 0 &&
        at < word.length - 1 &&
        isConsonant(letter) &&
        !same(letter, word[at - 1]) &&
        !same(letter, word[at + 1])
          ? [buildFuzzyPattern(word.toSpliced(at, 1), false)]
          : [],
      );

/** Only the very word, whatever its case. */
export const isExact = ({ blockSimilar }: CensorRule) => blockSimilar === false;

/** A rule of blanks catches nothing. */
export const isUsable = ({ from }: CensorRule) => from.trim() !== '';

const bothCases = (unit: string) =>
  [unit.toLowerCase(), unit.toUpperCase()].filter(({ length }) => length === 1);

/** The first letter of a rule, and all that a match can begin with. */
export function startOf(rule: CensorRule) {
  const first = isExact(rule) ? rule.from[0]! : rule.from.trimStart()[0]!;
  const stretches = !isExact(rule) && isLetter(first);
  const like = stretches ? lettersLike(first) : first;
  return {
    first: first.toLowerCase(),
    stretches,
    units: new Set([...like.split(''), ...like.split('').flatMap(bothCases)]),
  };
}

function bodyOf({ from }: CensorRule) {
  const word = [...from];
  const elision =
    from.length >= ELISION_MIN_LENGTH && word.filter((_, at) => isInnerVowel(word, at)).length <= 1;
  const body = [buildFuzzyPattern(word, elision), ...buildOmissionVariants(word)].join('|');
  return from.length < INSIDE_MIN_LENGTH ? `(?<!${IN_WORD})(?:${body})` : body;
}

const WORD_END = `(?!${IN_WORD})`;
/** An ending doesn't repeat the last letter: "assess" is not "asses". */
const ENDING = `(?:${ENDINGS.join('|')}|(?<!${classOf('s')})s|(?<!${classOf('y')})y)?`;

/**
 * One pattern for rules with the same beginning, with a group for each rule. It only says how a match goes on: where
 * one may begin is up to the matcher.
 */
export function patternOf(rules: readonly CensorRule[], exact: boolean) {
  const bodies = rules.map(rule => `(${exact ? escapeRegex(rule.from) : bodyOf(rule)})`).join('|');
  return new RegExp(`(?:${bodies})${exact ? '' : ENDING}${WORD_END}`, 'iy');
}
