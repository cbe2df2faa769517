import type { Track } from '#shared/contract/music.ts';

const COMMAND = /^\s*!?\s*(?:play|sr|song\s*request)\s+/i;

/** What a viewer typed, as Spotify is asked for it. */
export const normalizeQuery = (query: string) =>
  query.replace(/[—–]/g, '-').replace(COMMAND, '').replace(/\s+/g, ' ').trim();

/** The distinct words of two or more letters, in any script. Few people type accents. */
export function tokenize(text: string): Set<string> {
  const plain = text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
  return new Set(plain.split(/[^\p{L}\p{N}]+/u).filter(word => word.length >= 2));
}

type Named = Pick<Track, 'name' | 'artists'>;
const ENOUGH = 0.4;

/** How much of a query stands in the track's name and artists. */
export function closeness(query: string, track: Named) {
  const asked = tokenize(query);
  const known = tokenize([track.name, ...track.artists].join(' '));
  const hits = [...asked].filter(word => known.has(word)).length;
  return {
    qTokens: [...asked],
    trackTokens: [...known],
    hits,
    ratio: asked.size > 0 ? hits / asked.size : 1,
  };
}

/** Spotify always finds something: a song that has little of the query is not what the viewer meant. */
export const isCloseEnough = (query: string, track: Named) => closeness(query, track).ratio >= ENOUGH;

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
