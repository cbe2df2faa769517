import { isInWord } from '../censor/spelling.ts';

type Holds = (text: string, entry: string) => boolean;

function firstWithin(list: readonly string[], texts: readonly string[], holds: Holds): string | null {
  const lower = texts.map(text => text.toLowerCase());
  const entries = list.map(entry => entry.trim().toLowerCase()).filter(Boolean);
  return entries.find(entry => lower.some(text => holds(text, entry))) ?? null;
}

/** "metal" blocks "death metal". */
const contains: Holds = (text, entry) => text.includes(entry);

/** "Nas" doesn't block "Jonas Brothers". */
function containsWords(text: string, entry: string) {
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
