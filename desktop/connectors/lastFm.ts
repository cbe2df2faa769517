import { isNumber, isObject, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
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
/** Out of order, offline, unavailable, asked too often: it passes. */
const PASSING = [8, 11, 16, 29];

interface Deps {
  addresses: Pick<ServiceAddresses, 'lastFm'>;
  /** How the key fares with each artist: why Last.fm refuses it, or empty when it works. */
  onKey?: (refusal: string) => void;
}

/**
 * The genres of artists, from what listeners call them. Nothing here ever fails. A key works only
 * while its owner pays for Last.fm Pro; which error tells so isn't known.
 */
export function createLastFm({ addresses, onKey = () => {} }: Deps) {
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
    const code = own(body, 'error');
    const error = isNumber(code) ? code : 0;
    const tag = own(own(body, 'toptags'), 'tag');
    const says = toText(own(body, 'message'));
    const isRefused = error
      ? error !== UNKNOWN_ARTIST && !PASSING.includes(error)
      : [401, 402, 403].includes(status);
    if (body === null && !isRefused) throw new Error(`Last.fm answered ${status} without JSON`);
    return {
      ok,
      status,
      error,
      refusal: isRefused ? (error === INVALID_KEY && 'invalid key') || says || `http ${status}` : '',
      // A single one comes without a list.
      tags: isObject(tag) ? [tag] : itemsOf(tag),
    };
  }

  function remember(artist: string, tags: string[]) {
    known.delete(artist);
    known.set(artist, tags);
    keepNewest(known, MOST_ARTISTS);
    return tags;
  }

  /** In lower case; none where Last.fm doesn't know any, null where it can't be asked before `signal` ends the wait. */
  async function getArtistTags(name: string, apiKey: string, signal?: AbortSignal): Promise<string[] | null> {
    const [artist, key] = [name.trim(), apiKey.trim()];
    if (!artist || !key) return [];
    const kept = known.get(artist.toLowerCase());
    if (kept) return kept;
    if (signal?.aborted) return null;
    try {
      const { ok, status, error, refusal, tags } = await ask(artist, key, signal);
      if (refusal) {
        console.warn(
          '[lastfm] the API key is refused: no genre can be checked until it works again:',
          refusal,
        );
        onKey(refusal);
        return null;
      }
      if (error === UNKNOWN_ARTIST) return remember(artist.toLowerCase(), []);
      if (!ok || error) throw new Error(`Last.fm answered ${error || status}`);
      const strong = tags.filter(tag => toNumber(own(tag, 'count')) >= LEAST_WEIGHT).slice(0, MOST_TAGS);
      const names = strong.map(tag => toText(own(tag, 'name')).trim().toLowerCase()).filter(Boolean);
      onKey('');
      return remember(artist.toLowerCase(), names);
    } catch (error) {
      console.warn('[lastfm] tags of an artist failed:', messageOf(error));
      return null;
    }
  }

  return {
    getArtistTags,
    /** Of all of them, each tag once. `isWhole`: each artist's could be read. */
    async getArtistTagsForTrack(
      artists: readonly string[],
      apiKey: string,
      signal = AbortSignal.timeout(SONG_MS),
    ) {
      const found = [];
      for (const artist of artists) found.push(await getArtistTags(artist, apiKey, signal));
      return { tags: [...new Set(found.flatMap(tags => tags ?? []))], isWhole: !found.includes(null) };
    },
    async testApiKey(apiKey: string): Promise<{ ok: boolean; reason: string; sampleTags?: string[] }> {
      const key = apiKey.trim();
      if (!key) return { ok: false, reason: 'no key' };
      try {
        const { ok, status, refusal, tags } = await ask(WELL_KNOWN, key);
        if (refusal) return { ok: false, reason: refusal };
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
