/** How a word of the list is found in a text, also behind the usual tricks to get it past a filter. */
import type { CensorRule } from '../settings/censor.ts';
import { isBuiltIn } from '../settings/censorWords.ts';

/**
 * What stands for a letter beside itself. Accented letters are listed, since taking a text apart into letters and
 * accents would move every position in it.
 */
const LOOKALIKES = {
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
const ELISION_MIN_LENGTH = 5;

const ENDINGS = 'nesses ments ings ness ment able ible ies ers est ing es ed er en ly in s y'.split(' ');

/**
 * What a word is made of. Accented letters belong to it, or "hell" would be found in the Finnish "lähellä". Letters of
 * scripts that write without spaces don't, nor do Korean ones, which tie what follows to the word.
 */
export const IN_WORD =
  /(?![\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Hang}\p{sc=Thai}\p{sc=Laoo}\p{sc=Khmr}\p{sc=Mymr}\p{sc=Tibt}])[\w\p{L}\p{M}]/u;
export const isInWord = (unit: string | undefined) => unit !== undefined && IN_WORD.test(unit);

const isLetter = (unit: string | undefined) => unit !== undefined && /^[a-z]$/i.test(unit);
const isVowel = (unit: string | undefined) => unit !== undefined && /^[aeiouy]$/i.test(unit);
const isConsonant = (unit: string | undefined) => isLetter(unit) && !isVowel(unit);
const isBlank = (unit: string | undefined) => unit !== undefined && /^\s$/.test(unit);
const same = (a: string | undefined, b: string | undefined) => a?.toLowerCase() === b?.toLowerCase();

const inBothCases = (units: string): ReadonlySet<string> =>
  new Set([...units].flatMap(unit => [unit, unit.toLowerCase(), unit.toUpperCase()]));
const letters = new Map(
  Object.entries(LOOKALIKES).map(([letter, others]) => [letter, inBothCases(letter + others)]),
);
/** All that can stand for one character of a word. */
const unitsLike = (unit: string) => letters.get(unit.toLowerCase()) ?? inBothCases(unit);

/** A digit or a sign, which may stand for a letter. */
const isSign = (unit: string | undefined) => unit !== undefined && /^[^\s\p{L}\p{M}]$/u.test(unit);

/** A character of a word, or a run of the same letter. */
interface Part {
  /** Its place in the word. */
  start: number;
  /** A letter, which digits and signs may stand for. */
  isLetter: boolean;
  /** The streamer has a blank before it. */
  isApart: boolean;
  like: ReadonlySet<string>;
  /** How many of them there may be. */
  min: number;
  max: number;
  /** Blanks may stand between them, and not only behind the last. */
  spaced?: boolean;
  notTwo?: boolean;
}

/** A vowel between two consonants, which "fcking" leaves out. */
const isInnerVowel = (word: string, from: number, to = from + 1) =>
  from > 0 && to < word.length && isVowel(word[from]) && isConsonant(word[from - 1]) && isConsonant(word[to]);

/** The last s or y of a word with another one: endings begin with those. */
const isGuardedEnd = (word: string, at: number) =>
  at === word.length - 1 &&
  /[sy]/i.test(word[at]!) &&
  [...word].some((other, place) => place !== at && same(other, word[at]));

/** The run of one letter from `start` to `end`. */
function partOf(word: string, start: number, end: number, elision: boolean): Part {
  const unit = word[start]!;
  const part = {
    start,
    isLetter: isLetter(unit),
    isApart: isBlank(word[start - 1]),
    like: unitsLike(unit),
    min: 1,
    max: Number.POSITIVE_INFINITY,
  };
  if (!part.isLetter) return { ...part, max: 1 };
  if (elision && isInnerVowel(word, start, end)) return { ...part, min: 0 };
  // "as" is not "ass".
  if (end - start > 1 && !isVowel(unit)) return { ...part, min: end - start, spaced: true };
  // "assess" is not "asses", but "assesss" is.
  return { ...part, notTwo: end - start === 1 && isGuardedEnd(word, start) };
}

/** A word whose letters may be stretched, spaced or replaced by what looks like them. */
function partsOf(word: string, elision: boolean) {
  const parts: Part[] = [];
  for (let start = 0, end = 1; start < word.length; start = end, end++) {
    while (isLetter(word[start]) && same(word[end], word[start])) end++;
    if (!isBlank(word[start])) parts.push(partOf(word, start, end, elision));
  }
  return parts;
}

function afterBlanks(text: string, at: number) {
  let next = at;
  while (isBlank(text[next])) next++;
  return next;
}

/** A line of "t t t t" would otherwise be read to its end from each of its letters. */
const GAPS_MAX = 20;

/** The last sign of those that all stand apart, as in "s h 1 t". */
function findLastApart(text: string, start: number) {
  let last = start;
  for (let at = start, gaps = 0; gaps <= GAPS_MAX; gaps++) {
    const next = afterBlanks(text, at + 1);
    if (next === at + 1) return isInWord(text[next]) ? last : at;
    last = at;
    at = next;
  }
  return last;
}

/** Of one place, all words of the list ask. */
let lastAsked = { text: '', start: -1, last: 0 };
function lastApart(text: string, start: number) {
  if (lastAsked.start !== start || lastAsked.text !== text) {
    lastAsked = { text, start, last: findLastApart(text, start) };
  }
  return lastAsked.last;
}

/** Passes over the blanks behind a part that ends at a place, if the next part may stand there. */
type Skip = (part: Part, at: number, next: Part) => number;

/**
 * Blanks may stand between letters. Beside a digit they part a number from a word, as in "5 hits" or "a $5 tip", unless
 * the whole word is spread out.
 */
function createSkip(text: string, start: number): Skip {
  let spread: number | undefined;
  return (part, at, next) => {
    if (!isBlank(text[at])) return at;
    const after = afterBlanks(text, at);
    const isNumber = (part.isLetter && isSign(text[at - 1])) || (next.isLetter && isSign(text[after]));
    if (!isNumber || next.isApart) return after;
    spread ??= lastApart(text, start);
    return after <= spread ? after : at;
  };
}

/** Where the letters of a part end: after none of them, after one, two ... */
function endsOf(part: Part, text: string, start: number, max: number, skip: Skip) {
  const { like, spaced } = part;
  const ends = [start];
  let at = start;
  for (let gaps = 0; ends.length <= max && gaps <= GAPS_MAX && like.has(text[at]!); ) {
    ends.push(at + 1);
    at = spaced ? skip(part, at + 1, part) : at + 1;
    if (at > ends.at(-1)!) gaps++;
  }
  return ends;
}

/** Answers where a word ends whose own letters end at a place. Negative when it goes on as another word. */
type WordEnd = (text: string, start: number, at: number) => number;

function createWordEnd(word: string): WordEnd {
  const endings = ENDINGS.filter(ending => !same(ending, word.at(-1)));
  const isPhrase = /\s/.test(word.trim());
  return (text, start, at) => {
    if (!isInWord(text[at])) return at;
    const found = endings.find(
      ending => same(text.slice(at, at + ending.length), ending) && !isInWord(text[at + ending.length]),
    );
    // Behind letters that are spread out it would be the end of an innocent word: "who rely", "as sin".
    return found && (isPhrase || !/\s/.test(text.slice(start, at))) ? at + found.length : -1;
  };
}

/**
 * Looks for the parts, one after the other. Each takes as much as it can, and gives back what the rest needs. A regular
 * expression would do the same, but building one of a few hundred words takes seconds.
 */
function findParts(parts: readonly Part[], wordEnd: WordEnd, text: string, start: number) {
  /** How many parts were found at most. */
  let found = 0;
  /** From where there is no way on: "1111" can be shared out between an i and an l in very many ways. */
  let dead: Set<number> | undefined;
  const skip = createSkip(text, start);

  function endFrom(index: number, at: number): number {
    found = Math.max(found, index);
    const part = parts[index];
    if (!part) return wordEnd(text, start, at);
    const state = index * text.length + at;
    if (dead?.has(state)) return -1;
    // The next letter of the run has tried all the further ends.
    const isTried = part.min > 0 && !part.notTwo && dead?.has(state + 1);
    const ends = endsOf(part, text, at, isTried ? part.min : part.max, skip);
    if (ends.length <= part.min) return -1;
    const next = parts[index + 1];
    for (let count = ends.length - 1; count >= part.min; count--) {
      if (part.notTwo && count === 2) continue;
      const own = ends[count]!;
      const end = endFrom(index + 1, next && count > 0 ? skip(part, own, next) : own);
      if (end >= 0) return end;
    }
    dead ??= new Set();
    dead.add(state);
    return -1;
  }
  return { end: endFrom(0, start), found };
}

/** Only the very word, whatever its case. */
export const isExact = ({ blockSimilar }: CensorRule) => blockSimilar === false;

const NONE: ReadonlySet<string> = new Set();

/** What the characters of such a word may be. In the built-in ones digits and signs still stand for letters. */
const unitsAsWritten = (rule: CensorRule) =>
  Array.from({ length: rule.from.length }, (_, at) => {
    const unit = rule.from[at]!;
    return isBuiltIn(rule)
      ? new Set([...inBothCases(unit), ...[...unitsLike(unit)].filter(isSign)])
      : inBothCases(unit);
  });

/** What a match can begin with, and what of it may be stretched. */
export function startOf(rule: CensorRule) {
  if (isExact(rule)) return { units: unitsAsWritten(rule)[0]!, copies: NONE };
  const first = rule.from.trimStart()[0]!;
  const units = unitsLike(first);
  return { units, copies: isLetter(first) ? units : NONE };
}

function findAsWritten(rule: CensorRule) {
  const units = unitsAsWritten(rule);
  return (text: string, start: number) => {
    const end = start + units.length;
    return units.every((like, at) => like.has(text[start + at]!)) && !isInWord(text[end]) ? end : -1;
  };
}

/** Answers where the word ends when it begins at a place of the text; otherwise a negative number. */
export function createFinder(rule: CensorRule) {
  if (isExact(rule)) return findAsWritten(rule);
  const { from: word } = rule;
  const innerVowels = [...word].filter((_, at) => isInnerVowel(word, at)).length;
  const parts = partsOf(word, word.length >= ELISION_MIN_LENGTH && innerVowels <= 1);
  const wordEnd = createWordEnd(word);

  const shorter = new Map<number, Part[]>();
  function without(at: number) {
    const known = shorter.get(at) ?? partsOf(word.slice(0, at) + word.slice(at + 1), false);
    shorter.set(at, known);
    return known;
  }
  const canMiss = (at: number) =>
    at < word.length - 1 &&
    isConsonant(word[at]) &&
    !same(word[at], word[at - 1]) &&
    !same(word[at], word[at + 1]);

  return (text: string, start: number) => {
    const { end, found } = findParts(parts, wordEnd, text, start);
    if (end >= 0 || word.length < OMISSION_MIN_LENGTH) return end;
    // A letter can only be missing up to where the text went another way.
    const last = parts[found]?.start ?? word.length;
    for (let at = 1; at <= last; at++) {
      const other = canMiss(at) ? findParts(without(at), wordEnd, text, start).end : -1;
      if (other >= 0) return other;
    }
    return -1;
  };
}
