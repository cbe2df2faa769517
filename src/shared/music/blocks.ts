/*
 * Looks for blocked entries in a song's artists, title or tags and answers the first entry of the
 * list that matches. List and song both pass through `searchLetters` before they are compared.
 */
import { isInWord } from '../censor/spelling.ts';
import { searchLetters } from '../searchLetters.ts';

type Holds = (text: string, entry: string) => boolean;

/** "beyonce" blocks "Beyoncé", too. */
function firstWithin(list: readonly string[], texts: readonly string[], holds: Holds): string | null {
  const letters = texts.map(searchLetters);
  // Entries with no letters left to search are dropped, since an empty one would be found in every
  // text.
  const entries = list.map(entry => entry.trim().toLowerCase()).filter(searchLetters);
  return entries.find(entry => letters.some(text => holds(text, searchLetters(entry)))) ?? null;
}

/** "metal" blocks "death metal". */
const contains: Holds = (text, entry) => text.includes(entry);

/** "Nas" doesn't block "Jonas Brothers". */
function containsWords(text: string, entry: string) {
  // Goes on after a hit inside a word: in "jonas nas", "nas" is rejected at 2 and accepted at 6.
  for (let at = text.indexOf(entry); at >= 0; at = text.indexOf(entry, at + 1)) {
    if (!isInWord(text[at - 1]) && !isInWord(text[at + entry.length])) return true;
  }
  return false;
}

/** Each answers the entry that stops the song, or null. */
export const blockedArtist = (list: readonly string[], artists: readonly string[]) =>
  firstWithin(list, artists, containsWords);
export const blockedKeyword = (list: readonly string[], title: string) =>
  firstWithin(list, [title], contains);
export const blockedGenre = (list: readonly string[], tags: readonly string[]) =>
  firstWithin(list, tags, contains);
