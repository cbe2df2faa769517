/** Lists of words that streamers type, as chat is compared with them. */

import { sameLetters } from './sameLetters.ts';
import { toText } from './settings/rules.ts';

/** The items of such a text. */
export const splitList = (raw: unknown): string[] =>
  toText(raw)
    .split(/[,\r\n]/)
    .map(item => item.trim())
    .filter(Boolean);

interface Word {
  typed: string;
  letters: string;
}

/** One for each platform, and a few that have just changed. */
const MOST_KEPT = 20;
const kept = new Map<string, readonly Word[]>();

function wordsOf(list: string) {
  const known = kept.get(list);
  if (known) return known;
  const words = splitList(list).map(typed => ({ typed: typed.toLowerCase(), letters: sameLetters(typed) }));
  kept.set(list, words);
  if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
  return words;
}

const IN_WORD = String.raw`[\p{L}\p{M}\p{N}]`;
/** In other alphabets a single letter is a word. */
const LETTER = String.raw`[\p{sc=Latin}\p{sc=Cyrillic}\p{sc=Greek}]`;
/** "n.a.s.t.y" */
const SET_APART = new RegExp(
  String.raw`(?<!${IN_WORD})${LETTER}(?:[^\p{L}\p{M}\p{N}]{1,3}${LETTER}(?!${IN_WORD})){2,}`,
  'gu',
);
const setTogether = (said: string) =>
  (said.match(SET_APART) ?? []).map(letters => letters.replace(/[^\p{L}]/gu, ''));

const ACCENTED = /(?![a-z])\p{sc=Latin}/gu;
const withoutAccent = (letter: string) => letter.normalize('NFD').replace(/\p{M}+/gu, '');
/** With one accent it may be another word, as "schwül" is. With more of them "nästywörd" is a disguise. */
function isDisguised(word: string, said: string, plain: string) {
  for (let at = plain.indexOf(word); at >= 0; at = plain.indexOf(word, at + 1)) {
    const accents = Array.from(word).filter((letter, index) => said[at + index] !== letter);
    if (accents.length > 1) return true;
  }
  return false;
}

/** The first word of the list that a text holds, within other words too. */
export function listedWord(list: string, text: string): string | undefined {
  if (!list) return undefined;
  const words = wordsOf(list);
  if (words.length === 0) return undefined;
  const said = sameLetters(text);
  const all = [said, ...setTogether(said)];
  const plain = said.replace(ACCENTED, withoutAccent);
  return words.find(
    ({ letters }) =>
      all.some(one => one.includes(letters)) || (plain !== said && isDisguised(letters, said, plain)),
  )?.typed;
}
