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

/** The first word of the list that a text holds, within other words too. */
export function listedWord(list: string, text: string): string | undefined {
  if (!list) return undefined;
  const words = wordsOf(list);
  const said = words.length > 0 ? sameLetters(text) : '';
  return words.find(({ letters }) => said.includes(letters))?.typed;
}
