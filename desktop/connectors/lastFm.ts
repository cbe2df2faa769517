import { isNumber, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { keepNewest } from '../lib/maps.ts';
import { messageOf } from '../lib/messageOf.ts';
import { askOutside } from '../lib/outside.ts';
import type { ServiceAddresses } from './serviceAddresses.ts';

const MOST_TAGS = 10;
/** Of 100. What fewer listeners agree on is noise. */
const LEAST_WEIGHT = 5;
const MOST_ARTISTS = 1000;
/** For all artists of a song: a viewer waits for it. */
const SONG_MS = 5000;
/** Listeners have given it many tags. */
const WELL_KNOWN = 'Radiohead';

const UNKNOWN_ARTIST = 6;
const INVALID_KEY = 10;

/** The genres of artists, from what listeners call them. Nothing here ever fails. */
export function createLastFm({ addresses }: { addresses: Pick<ServiceAddresses, 'lastFm'> }) {
  /** By the artist's name in lower case. */
  const known = new Map<string, string[]>();

  async function ask(artist: string, key: string, signal?: AbortSignal) {
    const query = new URLSearchParams({
      method: 'artist.gettoptags',
      artist,
      api_key: key,
      format: 'json',
      autocorrect: '1',
    });
    const { ok, status, body } = await askOutside(`${addresses.lastFm}/?${query}`, {
      headers: { 'user-agent': 'Sendaro/1.0' },
      signal,
    });
    if (body === null) throw new Error(`Last.fm answered ${status} without JSON`);
    const error = own(body, 'error');
    return {
      ok,
      status,
      error: isNumber(error) ? error : 0,
      tags: itemsOf(own(own(body, 'toptags'), 'tag')),
    };
  }

  function remember(artist: string, tags: string[]) {
    known.delete(artist);
    known.set(artist, tags);
    keepNewest(known, MOST_ARTISTS);
    return tags;
  }

  /** In lower case; none where Last.fm doesn't know any, or doesn't answer before `signal` ends the wait. */
  async function getArtistTags(name: string, apiKey: string, signal?: AbortSignal): Promise<string[]> {
    const [artist, key] = [name.trim(), apiKey.trim()];
    if (!artist || !key) return [];
    const kept = known.get(artist.toLowerCase());
    if (kept) return kept;
    if (signal?.aborted) return [];
    try {
      const { ok, status, error, tags } = await ask(artist, key, signal);
      if (error === UNKNOWN_ARTIST) return remember(artist.toLowerCase(), []);
      if (error === INVALID_KEY) {
        console.warn('[lastfm] the API key is invalid: songs are not checked by genre until it is corrected');
        return [];
      }
      if (!ok || error) throw new Error(`Last.fm answered ${error || status}`);
      const strong = tags.filter(tag => toNumber(own(tag, 'count')) >= LEAST_WEIGHT).slice(0, MOST_TAGS);
      const names = strong.map(tag => toText(own(tag, 'name')).trim().toLowerCase()).filter(Boolean);
      return remember(artist.toLowerCase(), names);
    } catch (error) {
      console.warn('[lastfm] tags of an artist failed:', messageOf(error));
      return [];
    }
  }

  return {
    getArtistTags,
    /** Of all of them, each tag once. */
    async getArtistTagsForTrack(
      artists: readonly string[],
      apiKey: string,
      signal = AbortSignal.timeout(SONG_MS),
    ) {
      const tags = new Set<string>();
      for (const artist of artists) {
        for (const tag of await getArtistTags(artist, apiKey, signal)) tags.add(tag);
      }
      return [...tags];
    },
    async testApiKey(apiKey: string): Promise<{ ok: boolean; reason: string; sampleTags?: string[] }> {
      const key = apiKey.trim();
      if (!key) return { ok: false, reason: 'no key' };
      try {
        const { ok, status, error, tags } = await ask(WELL_KNOWN, key);
        if (error === INVALID_KEY) return { ok: false, reason: 'invalid key' };
        if (!ok) return { ok: false, reason: `http ${status}` };
        const sampleTags = tags.slice(0, 3).map(tag => toText(own(tag, 'name')));
        return { ok: tags.length > 0, reason: tags.length > 0 ? 'ok' : 'no tags returned', sampleTags };
      } catch (error) {
        return { ok: false, reason: messageOf(error) };
      }
    },
  };
}
export type LastFm = ReturnType<typeof createLastFm>;
