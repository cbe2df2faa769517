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
const LOOSE_MIN_LENGTH = 4;
const ELISION_MIN_LENGTH = 5;

const ENDINGS = 'nesses ments ings ness ment able ible ies ers est ing es ed er en ly in s y'.split(' ');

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

/**
 * The letters of a word, each stretched, spaced or replaced by what looks like it. Two runs of spaces never stand
 * side by side: long blanks would be split between them in every possible way.
 */
function buildFuzzyPattern(word: readonly string[], elision = true) {
  let pattern = '';
  for (let start = 0; start < word.length; ) {
    const character = word[start]!;
    let end = start + 1;
    if (isBlank(character)) {
      start = end;
      continue;
    }
    if (!isLetter(character)) {
      pattern += `${escapeRegex(character)}\\s*`;
      start = end;
      continue;
    }
    while (same(word[end], character)) end++;
    const letter = classOf(character);
    const repeats = end - start;
    if (elision && isInnerVowel(word, start, end)) pattern += `(?:${letter}+\\s*)?`;
    // "as" is not "ass".
    else if (repeats > 1 && !isVowel(character)) pattern += `(?:${letter}\\s*){${repeats},}`;
    // "assess" is not "asses", but "assesss" is.
    else if (
      repeats === 1 &&
      end === word.length &&
      /[sy]/i.test(character) &&
      word.some((other, at) => at !== start && same(other, character))
    )
      pattern += `${letter}(?:${letter}{2,})?\\s*`;
    else pattern += `${letter}+\\s*`;
    start = end;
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

/** A rule of blanks catches nothing. */
export const isUsable = ({ from }: CensorRule) => from.trim() !== '';

/** `loose`: the match may also begin inside a word. */
export function ruleToPattern({ from, blockSimilar }: CensorRule, loose = true): string {
  if (blockSimilar === false) return `\\b${escapeRegex(from)}\\b`;
  const word = [...from];
  const elision =
    from.length >= ELISION_MIN_LENGTH && word.filter((_, at) => isInnerVowel(word, at)).length <= 1;
  const body = [buildFuzzyPattern(word, elision), ...buildOmissionVariants(word)].join('|');
  const endings = ENDINGS.filter(ending => ending.length > 1 || !same(ending, word.at(-1))).join('|');

  const first = word.find(character => !isBlank(character))!;
  const letter = isLetter(first) ? classOf(first) : null;
  // The first letter stretches, so a match never begins at its second copy. Without this, a long run of one letter
  // would be searched again from each of its places.
  const start = letter ? `(?<!\\w)(?<!(?<!\\w)${letter})` : '(?<!\\w)';
  const inside = letter ? `(?<!${letter})` : '';
  const begin = loose && from.length >= LOOSE_MIN_LENGTH ? `(?:${start}|${inside})` : start;
  return `${begin}(?:${body})(?:${endings})?(?!\\w)`;
}

/** The form in which a pattern that ignores case compares a character. */
export function fold(unit: string) {
  const upper = unit.toUpperCase();
  return upper.length > 1 || (unit > '\x7f' && upper <= '\x7f') ? unit : upper;
}

/** What a match of the rule can begin with. */
export function startsOf({ from, blockSimilar }: CensorRule): Set<string> {
  const first = blockSimilar === false ? from[0]! : from.trimStart()[0]!;
  const like = blockSimilar !== false && isLetter(first) ? lettersLike(first) : first;
  return new Set(like.split('').map(fold));
}
