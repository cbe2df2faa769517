import { lettersOf, typedAt } from '../sameLetters.ts';
import type { CensorRule } from '../settings/censor.ts';
import { isInnocent, NEVER_INNOCENT } from './innocent.ts';
import { createFinder, isExact, isInWord, startOf } from './spelling.ts';

interface Found {
  index: number;
  /** In plain letters. */
  text: string;
  rule: CensorRule;
}
export interface Match extends Found {
  typed: string;
}

interface Word {
  rule: CensorRule;
  /** What the first letter may be stretched with. */
  copies: ReadonlySet<string>;
  /** Made when a text first holds that letter. */
  find?: ReturnType<typeof createFinder>;
}

/** Only words this long are also caught inside a word. */
const INSIDE_MIN_LENGTH = 4;

/** Letters are hardly ever typed three times in a row but to get past a filter. */
const TRIPLE_RUN = /(\p{L})\1\1/iu;
/** Where the word ends that holds such a run, and begins here. */
function stretchedTo(text: string, start: number) {
  let end = start;
  while (isInWord(text[end])) end++;
  return TRIPLE_RUN.test(text.slice(start, end)) ? end : start;
}

/** "that's", "it’ll": it belongs to the word before. */
const SHORTENED = /^(?:s|t|d|m|ll|re|ve)(?![\p{L}\p{M}\p{N}_])/iu;
const isShortened = (text: string, at: number) =>
  /['’‘ʼ´`]/.test(text[at - 1]!) && isInWord(text[at - 2]) && SHORTENED.test(text.slice(at, at + 3));

const beginsWord = (text: string, at: number) =>
  at === 0 || (!isInWord(text[at - 1]) && !isShortened(text, at));

const mayBeInside = ({ rule }: Word) => !isExact(rule) && rule.from.length >= INSIDE_MIN_LENGTH;

/**
 * The first letter stretches, so only its first copy counts. Otherwise a long run of one letter would be searched again
 * from each of its places.
 */
function isCopy({ copies }: Word, text: string, at: number) {
  for (let copy = at - 1; copy >= 0 && copies.has(text[copy]!); copy--)
    if (beginsWord(text, copy)) return true;
  return false;
}

/** A sentence ends in "!", which is a letter only of a word that lacks one. */
function withoutMark(find: NonNullable<Word['find']>, text: string, start: number, end: number) {
  let last = end;
  while (text[last - 1] === '!') last--;
  return last < end && find(text.slice(0, last), start) === last ? last : end;
}

/** A letter that a blank parts from the one before or behind it, and that no other follows: `step` says to which side. */
const goesOn = (text: string, at: number, step: 1 | -1) =>
  text[at] === ' ' && isInWord(text[at + step]) && !isInWord(text[at + 2 * step]);

/** "h e l l" in "h e l l o". */
const isPartOfSpelled = (text: string, start: number, end: number) =>
  /^\S(?: \S)+$/u.test(text.slice(start, end)) && (goesOn(text, start - 1, -1) || goesOn(text, end, 1));

export function createMatcher(rules: readonly CensorRule[]) {
  const byFirst = new Map<string, Word[]>();
  // A rule of blanks catches nothing.
  const usable = rules
    .filter(({ from }) => from.trim() !== '')
    .map(rule => ({ ...rule, from: lettersOf(rule.from).text }));
  for (const rule of usable.sort((a, b) => b.from.length - a.from.length)) {
    const { units, copies } = startOf(rule);
    const word: Word = { rule, copies };
    for (const unit of units) {
      const others = byFirst.get(unit);
      if (others) others.push(word);
      else byFirst.set(unit, [word]);
    }
  }

  const neverInnocent = usable.filter(rule => !isExact(rule) && NEVER_INNOCENT.has(rule.from.toLowerCase()));
  const holdsOne = new RegExp(neverInnocent.map(({ from }) => from).join('|') || '(?!)', 'i');
  /** As it is, whatever stands around it. */
  function neverInnocentAt(text: string, index: number): Found | undefined {
    const wordAt = ({ from }: CensorRule) => text.slice(index, index + from.length);
    const rule = neverInnocent.find(rule => wordAt(rule).toLowerCase() === rule.from.toLowerCase());
    return rule && { index, text: wordAt(rule), rule };
  }

  /** `inside`: also within a word, which would catch innocent ones unless it is stretched. */
  function matchAt(text: string, index: number, inside: boolean): Found | undefined {
    const begins = beginsWord(text, index);
    if (!begins && !inside) return undefined;
    for (const word of byFirst.get(text[index]!) ?? []) {
      if (begins ? isCopy(word, text, index) : !mayBeInside(word) || word.copies.has(text[index - 1]!))
        continue;
      word.find ??= createFinder(word.rule);
      const end = word.find(text, index);
      if (end < 0) continue;
      const found = text.slice(index, withoutMark(word.find, text, index, end));
      const isPart = !begins || isPartOfSpelled(text, index, index + found.length);
      if (!isInnocent(found, word.rule, isPart)) return { index, text: found, rule: word.rule };
    }
    return undefined;
  }

  /** The match that begins leftmost, and there the one of the longest rule: "fucking" before "fuck". */
  return function* matches(typed: string): Generator<Match> {
    const letters = lettersOf(typed);
    const { text } = letters;
    let stretched = 0;
    const mayHold = holdsOne.test(text);
    for (let index = 0; index < text.length; index++) {
      if (beginsWord(text, index)) stretched = stretchedTo(text, index);
      const match =
        matchAt(text, index, index < stretched) ?? (mayHold ? neverInnocentAt(text, index) : undefined);
      if (!match) continue;
      const end = index + match.text.length;
      yield { ...match, ...typedAt(letters, index, end) };
      index = end - 1;
    }
  };
}
type Matcher = ReturnType<typeof createMatcher>;

const KEPT_LISTS = 8;
const kept = new Map<string, Matcher>();

/** By content: settings arrive as a fresh copy with every save, mostly with the same words. */
export function compiledRules(rules: readonly CensorRule[]): Matcher {
  const key = JSON.stringify(rules);
  const matcher = kept.get(key) ?? createMatcher(rules);
  kept.delete(key);
  kept.set(key, matcher);
  if (kept.size > KEPT_LISTS) kept.delete(kept.keys().next().value!);
  return matcher;
}
