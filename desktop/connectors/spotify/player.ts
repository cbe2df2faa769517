import type { PlayingTrack, Track } from '#shared/contract/music.ts';
import { isObject, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { type AskSpotify, refusalStatus } from './gate.ts';
import { isCloseEnough, normalizeQuery } from './matching.ts';

const whole = (value: unknown) => Math.round(toNumber(value)) || 0;
const textsOf = (list: unknown, name: string) =>
  itemsOf(list)
    .map(item => toText(own(item, name)))
    .filter(Boolean);

export function readTrack(found: unknown): Track | null {
  if (!isObject(found)) return null;
  const uri = toText(own(found, 'uri'));
  // A file of the streamer's own has no id.
  const id = toText(own(found, 'id')) || uri;
  const artists = textsOf(own(found, 'artists'), 'name');
  // The largest comes first: the second one is enough for a card.
  const [large, middle = large] = textsOf(own(own(found, 'album'), 'images'), 'url');
  // Own apps are not told it (February 2026).
  const askedId = toText(own(own(found, 'linked_from'), 'id'));
  const isrc = toText(own(own(found, 'external_ids'), 'isrc'));
  return {
    id,
    uri,
    name: toText(own(found, 'name')),
    artist: artists.join(', '),
    artists,
    albumArt: middle ?? null,
    durationMs: whole(own(found, 'duration_ms')),
    explicit: own(found, 'explicit') === true,
    ...(askedId && askedId !== id && { askedId }),
    ...(isrc && { isrc }),
  };
}

type Release = Pick<Track, 'id' | 'askedId' | 'isrc'>;
/** Where a track isn't licensed, Spotify plays another release of it under another id. */
export const isSameTrack = (one: Release, other: Release) =>
  (one.isrc !== undefined && one.isrc === other.isrc) ||
  [other.id, other.askedId].some(id => id !== undefined && (id === one.id || id === one.askedId));

/** Its page for everybody; empty for what only the streamer has. */
export const pageOf = ({ id }: Pick<Track, 'id'>) =>
  /^\w+$/.test(id) ? `https://open.spotify.com/track/${id}` : '';

const LINK = /(?:open\.spotify\.com\/(?:intl-[a-z-]+\/)?track\/|spotify:track:)(\w+)/i;
/** The id of the song whose link somebody copied from Spotify. */
export const linkedTrack = (text: string) => LINK.exec(text)?.[1];

const tracksOf = (list: unknown) => itemsOf(list).flatMap(found => readTrack(found) ?? []);

const readDevice = (device: unknown) => ({
  id: toText(own(device, 'id')),
  name: toText(own(device, 'name')),
  type: toText(own(device, 'type')),
  isActive: own(device, 'is_active') === true,
  isRestricted: own(device, 'is_restricted') === true,
});
export type SpotifyDevice = ReturnType<typeof readDevice>;

export interface SpotifyQueue {
  playing: Track | null;
  queue: Track[];
}

/** The streamer's player. Every refusal throws. */
export function createSpotifyPlayer(ask: AskSpotify) {
  async function trackWithId(id: string): Promise<Track[]> {
    try {
      return tracksOf([await ask('GET', `/tracks/${id}`)]);
    } catch (error) {
      if ([400, 404].includes(refusalStatus(error) ?? 0)) return [];
      throw error;
    }
  }

  /** Spotify's pick first; none when that isn't what was asked for. */
  async function searchCandidates(typed: string): Promise<Track[]> {
    const id = linkedTrack(typed);
    if (id) return trackWithId(id);
    const q = normalizeQuery(typed);
    const answer = await ask('GET', '/search', { q, type: 'track', limit: '10' });
    const tracks = tracksOf(own(own(answer, 'tracks'), 'items'));
    return tracks[0] && isCloseEnough(q, tracks[0]) ? tracks : [];
  }

  return {
    searchCandidates,
    search: async (typed: string): Promise<Track | null> => (await searchCandidates(typed))[0] ?? null,

    async queueTrack(uri: string) {
      await ask('POST', '/me/player/queue', { uri });
    },
    async skip() {
      await ask('POST', '/me/player/next');
    },

    /** Null while nothing plays. */
    async getNowPlaying(): Promise<PlayingTrack | null> {
      const answer = await ask('GET', '/me/player/currently-playing');
      const track = readTrack(own(answer, 'item'));
      return (
        track && {
          ...track,
          isPlaying: own(answer, 'is_playing') === true,
          progressMs: whole(own(answer, 'progress_ms')),
        }
      );
    },
    /** What comes next, in order, together with what plays at that moment. */
    async getQueue(): Promise<SpotifyQueue> {
      const answer = await ask('GET', '/me/player/queue');
      return { playing: readTrack(own(answer, 'currently_playing')), queue: tracksOf(own(answer, 'queue')) };
    },
    getDevices: async (): Promise<SpotifyDevice[]> =>
      itemsOf(own(await ask('GET', '/me/player/devices'), 'devices')).map(readDevice),
  };
}
export type SpotifyPlayer = ReturnType<typeof createSpotifyPlayer>;
