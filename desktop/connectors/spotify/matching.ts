import type { Track } from '#shared/contract/music.ts';

const COMMAND = /^\s*!?\s*(?:play|sr|song\s*request)\s+/i;

/** What a viewer typed, as Spotify is asked for it. */
export const normalizeQuery = (query: string) =>
  query.replace(/[—–]/g, '-').replace(COMMAND, '').replace(/\s+/g, ' ').trim();

const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').normalize('NFC').toLowerCase();
/** A Japanese keyboard types wide letters, and narrow ones. */
const typedIn = (text: string): string[] => text.normalize('NFKC').match(/[\p{L}\p{M}\p{N}]+/gu) ?? [];
const typedWords = (text: string) => typedIn(text).map(plain).filter(Boolean);
const dictionary = new Intl.Segmenter(undefined, { granularity: 'word' });
/** Japanese, Chinese and Thai have no blanks between words. */
const partedWords = (text: string) =>
  typedIn(text)
    .flatMap(typed => Array.from(dictionary.segment(typed), ({ segment }) => plain(segment)))
    .filter(Boolean);

/** The distinct words of two or more letters, in any script. Few people type accents. */
const tokensIn = (words: readonly string[]) => [...new Set(words.filter(word => word.length >= 2))];

/** What viewers type around a song's name, and videos are called beside it. */
const ASIDES =
  /(?<![\p{L}\p{N}])(?:(?:can|could|would|may) (?:you|u|we|i) (?:please )?(?:play|hear|have|get|request)|please|pls|plz|official (?:music |lyrics? )?(?:video|audio))(?![\p{L}\p{N}])/giu;

/** Whether letters are missing, wrong, swapped or too many, at most so many of them. */
function isAlmost(one: string, other: string, typos: number): boolean {
  let at = 0;
  while (at < one.length && one[at] === other[at]) at++;
  const [a, b] = [one.slice(at), other.slice(at)];
  if (a === b) return true;
  if (typos < Math.max(1, Math.abs(a.length - b.length))) return false;
  const isSwapped = a[0] === b[1] && a[1] === b[0];
  return (
    isAlmost(a.slice(1), b.slice(1), typos - 1) ||
    isAlmost(a.slice(1), b, typos - 1) ||
    isAlmost(a, b.slice(1), typos - 1) ||
    (isSwapped && isAlmost(a.slice(2), b.slice(2), typos - 1))
  );
}
/** The commonest one is a missing letter: "alon" is as long as a word that may have none. */
const typosIn = (typed: string, meant: string) => {
  const length = Math.max(typed.length, meant.length);
  return length >= 8 ? 2 : length >= 5 ? 1 : 0;
};

/** As many words may be written as one: "tnt" for "T.N.T.". */
const MOST_JOINED = 8;
/** Each word, and those that stand side by side. */
const runsOf = (words: readonly string[]) =>
  words.flatMap((_, from) =>
    Array.from({ length: Math.min(MOST_JOINED, words.length - from) }, (_, more) =>
      words.slice(from, from + more + 1),
    ),
  );

/** The words that stand in the others as well, wherever blanks are set. Each may have typos, but begins right. */
function wordsWithin(words: readonly string[], others: readonly string[]) {
  const known = new Set(runsOf(others).map(run => run.join('')));
  const isMeant = (word: string) =>
    [...known].some(other => other[0] === word[0] && isAlmost(word, other, typosIn(word, other)));
  const found = runsOf(words).filter(
    run => known.has(run.join('')) || (run.length === 1 && isMeant(run[0]!)),
  );
  return new Set(found.flat());
}

const LATIN = /\p{sc=Latin}/u;
const OTHER_SCRIPT = /(?![\p{sc=Latin}\p{sc=Common}])\p{L}/u;
/** Spotify finds "gruppa krovi" as "Группа крови": no letter tells whether it is meant. */
const isInOtherScript = (query: string, name: string) =>
  [LATIN, OTHER_SCRIPT].some(script => script.test(name) && !script.test(query));

type Named = Pick<Track, 'name' | 'artists'>;
const ENOUGH = 0.4;

function compare(words: readonly string[], known: readonly string[]) {
  const qTokens = tokensIn(words);
  const found = wordsWithin(words, known);
  const hits = qTokens.filter(word => found.has(word)).length;
  return {
    qTokens,
    trackTokens: tokensIn(known),
    hits,
    ratio: qTokens.length > 0 ? hits / qTokens.length : 1,
  };
}

/** How much of a query stands in the track's name and artists. */
export function closeness(query: string, track: Named) {
  const song = query.replace(ASIDES, ' ');
  const asked = /[\p{L}\p{N}]/u.test(song) ? song : query;
  const known = [track.name, ...track.artists].join(' ');
  const typed = compare(typedWords(asked), typedWords(known));
  // No dictionary knows a misspelt title, and some titles have only words of one letter.
  const parted = compare(partedWords(asked), partedWords(known));
  return parted.qTokens.length > 0 && parted.ratio > typed.ratio ? parted : typed;
}

/** Spotify always finds something: a song that has little of the query is not what the viewer meant. */
export const isCloseEnough = (query: string, track: Named) =>
  isInOtherScript(query, track.name) || closeness(query, track).ratio >= ENOUGH;

/** The same for every release of a song: without "- 2011 Remaster" and "(Deluxe)". */
export const baseTitle = (name: string) =>
  name
    .toLowerCase()
    .replace(/\s-\s.*$/s, '')
    .replace(/\s*[([][^)\]]*[)\]]/g, '')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

const OTHER_RENDITION =
  /(?<![\p{L}\p{N}])(?:live|karaoke|instrumental|acoustic|cover|tribute|remix|sped up|slowed|nightcore|8[- ]?bit|demo|commentary)(?![\p{L}\p{N}])/iu;

interface Limits {
  maxMs: number;
  allowExplicit?: boolean;
}

/** Another release of the first candidate that is short enough, by the same artist and no other recording of it. */
export function findShorterVersion(
  candidates: readonly Track[],
  { maxMs, allowExplicit = true }: Limits,
): Track | null {
  const [pick, ...others] = candidates;
  if (!pick || !(maxMs > 0)) return null;
  const title = baseTitle(pick.name);
  const artist = pick.artists[0]?.toLowerCase();
  if (!title || !artist) return null;
  const anyRendition = OTHER_RENDITION.test(pick.name);
  const found = others.find(
    track =>
      track.durationMs > 0 &&
      track.durationMs <= maxMs &&
      track.artists[0]?.toLowerCase() === artist &&
      baseTitle(track.name) === title &&
      (anyRendition || !OTHER_RENDITION.test(track.name)) &&
      (allowExplicit || !track.explicit),
  );
  return found ?? null;
}
