/*
 * Reads and changes the streamer's Twitch channel: title, category and tags, clips, markers, ads
 * and the stream key. Requests go through the shared `call`, which finds the acting channel from
 * the async context and throws where Twitch refuses, so the code after it handles success alone.
 * `updateChannelInfo` changes the acting channel first and then repeats the whole update on the
 * others; the remaining operations touch the acting channel only.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, isList, own, toText } from '#shared/settings/rules.ts';
import { categoryMatch } from '../../platforms/index.ts';
import { type Acting, failuresOf } from './acting.ts';

const TITLE_MAX = 140;
const MARKER_MAX = 140;
const TAG_MAX = 25;
const TAGS_MAX = 10;
const CHANNEL = ['broadcaster_id'] as const;

const NO_KEY_RIGHT = msg('Reconnect Twitch in Platforms to allow reading your stream key.');
const NO_KEY = msg("Twitch didn't send a stream key.");
const ANSWERED = msg('Twitch answered {status}');
const NO_CATEGORY = msg('Twitch has no category close to "{name}". Pick one from the Twitch list.');

interface TwitchChannelInfo {
  title: string;
  game_id: string;
  game_name: string;
  tags: string[];
}

/** Times are Twitch's own: a text or seconds, empty or 0 where there is none. */
export interface TwitchAdSchedule {
  next_ad_at: string | number;
  last_ad_at: string | number;
  duration: number;
  preroll_free_time: number;
  snooze_count: number;
  snooze_refresh_at: string | number;
}

export interface TwitchCategory extends categoryMatch.Category {
  box_art_url: string;
}

export interface ChannelUpdate {
  title?: string;
  gameId?: string;
  /** Looked up where no id is given. */
  gameName?: string;
  /** An empty list clears them. */
  tags?: readonly string[];
}

/** One bad tag would make Twitch refuse the whole update, title included. */
function twitchTags(list: readonly unknown[]): string[] {
  // Keyed by lower case, so the first spelling wins: "Hype Train!" becomes "HypeTrain", and a
  // later "hypetrain" is dropped. A Map keeps its order of insertion, so the first ten different
  // tags are the ones that stay.
  const tags = new Map<string, string>();
  for (const item of list) {
    // NFKC runs before the filter, so full-width letters become plain ones. The cut runs before
    // the duplicate check, so two tags that differ only after the 25th character count as one.
    const tag = cut(
      toText(item)
        .normalize('NFKC')
        .replace(/[^\p{L}\p{N}]/gu, ''),
      TAG_MAX,
    );
    const key = tag.toLowerCase();
    if (tag && !tags.has(key)) tags.set(key, tag);
  }
  return [...tags.values()].slice(0, TAGS_MAX);
}

interface Deps {
  acting: Acting;
  t: Translate;
}

/** The channel and its stream. */
export function createChannel({ acting, t }: Deps) {
  const { call, ensureAuth, onOthers } = acting;

  async function searchCategories(text: string): Promise<TwitchCategory[]> {
    const query = String(text ?? '').trim();
    if (!query) return [];
    const failure = 'category search failed';
    return (await call('GET /search/categories', {
      query: { query, first: '10' },
      failure,
    })) as TwitchCategory[];
  }

  /** A near miss is never set: the stream would stand in the wrong category. */
  async function resolveGameId(given: string): Promise<string | null> {
    const name = String(given ?? '').trim();
    if (!name) return null;
    // Where it fails, the search below tells.
    const exact = call('GET /games', { query: { name }, failure: 'category lookup failed' });
    // A failed lookup counts as no match here, and the search gets its turn.
    const id = toText(own((await exact.catch(() => []))[0], 'id'));
    if (id) return id;
    const found = categoryMatch.best(name, await searchCategories(name));
    if (!found.confident || !found.best?.id) throw new Error(t(NO_CATEGORY, { name }));
    return found.best.id;
  }

  async function updateHere({ title, gameId, gameName, tags }: ChannelUpdate) {
    // An id wins over a name and saves the lookup. A blank name resolves to null, and the category
    // is then left out.
    const game_id = gameId || (gameName && (await resolveGameId(gameName)));
    // Twitch leaves alone what the body doesn't name, so a blank title is omitted, not sent. An
    // empty tag list is kept, since that is how tags are cleared.
    const json = {
      ...(title?.trim() && { title: cut(title, TITLE_MAX) }),
      ...(game_id && { game_id }),
      ...(isList(tags) && { tags: twitchTags(tags) }),
    };
    const updated = Object.keys(json);
    if (updated.length === 0) throw new Error('nothing to update');
    await call('PATCH /channels', { me: CHANNEL, json, failure: 'channel update failed' });
    return { updated };
  }

  return {
    async createClip() {
      const [clip] = await call('POST /clips', {
        me: CHANNEL,
        failure: 'clip failed',
        words: { 404: msg("can't clip: stream may be offline") },
      });
      // A success without an id is an error here, because both the link and the result are built
      // from it.
      const id = toText(own(clip, 'id'));
      if (!id) throw new Error('clip created but no id returned');
      return { id, url: `https://clips.twitch.tv/${id}`, editUrl: toText(own(clip, 'edit_url')) };
    },
    async getStreamKey() {
      // Both 401 and 403 mean that the key may not be read, and reconnecting is the remedy for
      // either.
      const denied = t(NO_KEY_RIGHT);
      const [entry] = await call('GET /streams/key', {
        me: CHANNEL,
        failure: status => t(ANSWERED, { status }),
        words: { 401: denied, 403: denied },
      });
      const key = toText(own(entry, 'stream_key'));
      if (!key) throw new Error(t(NO_KEY));
      return { key, server: '' };
    },
    /** Live or not. */
    async getChannelInfo() {
      const [channel] = await call('GET /channels', { me: CHANNEL, failure: 'get channel failed' });
      return (channel as TwitchChannelInfo) ?? null;
    },
    async getAdSchedule() {
      const [schedule] = await call('GET /channels/ads', { me: CHANNEL, failure: 'ad schedule failed' });
      return (schedule as TwitchAdSchedule) ?? null;
    },
    async snoozeNextAd(): Promise<unknown> {
      const route = 'POST /channels/ads/schedule/snooze';
      const [schedule] = await call(route, { me: CHANNEL, failure: 'ad snooze failed' });
      // Twitch accepted the request even if it sent no entry, so the answer is true and not
      // undefined.
      return schedule ?? true;
    },
    async createMarker(text = ''): Promise<unknown> {
      // A blank description becomes undefined and drops out of the JSON. This endpoint takes the
      // user id in the body, which is why `ensureAuth` is asked for it below in place of `me`.
      const description = cut(String(text ?? '').trim(), MARKER_MAX) || undefined;
      const [marker] = await call('POST /streams/markers', {
        json: { user_id: ensureAuth().userId, description },
        failure: 'marker failed',
        words: { 404: "can't create marker: stream is offline (or VODs are disabled)" },
      });
      return marker ?? true;
    },
    searchCategories,
    resolveGameId,
    twitchTags,
    /** On every channel. Only the first one's refusal fails it; `also` names the others that refused. */
    async updateChannelInfo(update: ChannelUpdate) {
      // Awaited before the others start, so a refusal here leaves them untouched. Each of the
      // others looks up the category again with its own key. Inside `asChannel` there are no
      // others, and `also` is empty.
      const first = await updateHere(update);
      return { ...first, also: failuresOf(await onOthers('title', () => updateHere(update))) };
    },
  };
}
