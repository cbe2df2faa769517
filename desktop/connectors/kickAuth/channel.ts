/*
 * Reads and edits a channel's stream details through Kick's API, and fetches its stream key
 * separately. `getChannel` and `getStreamKey` ask the same address, but the first passes on only
 * the fields picked by `readChannel`. Failed answers become errors, with translated advice where
 * reconnecting the account may help.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, itemsOf, membersOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { type AskKick, entryOf, naming, refusal } from './request.ts';

const TITLE_MAX = 140;
const TAGS_MAX = 10;

/** The answer also holds the stream key, which goes no further. */
const readChannel = (entry: unknown) => ({
  /** Of its page on Kick's website. */
  slug: toText(own(entry, 'slug')),
  title: toText(own(entry, 'stream_title')),
  categoryId: toText(own(own(entry, 'category'), 'id')) || null,
  category: toText(own(own(entry, 'category'), 'name')),
  tags: itemsOf(own(own(entry, 'stream'), 'custom_tags')).map(toText),
  isLive: Boolean(own(own(entry, 'stream'), 'is_live')),
  viewerCount: toNumber(own(own(entry, 'stream'), 'viewer_count')) || 0,
  /** 0 where Kick doesn't say, which it writes as the year 1. */
  startedAt: Math.max(0, Date.parse(toText(own(own(entry, 'stream'), 'start_time'))) || 0),
});
export type KickChannelInfo = ReturnType<typeof readChannel>;

/** What stands above the stream, and where it is sent. */
export const createChannelCalls = (ask: AskKick, t: Translate) => ({
  // A successful answer may still hold no channel, which is an error of its own here.
  async getChannel(token: string, broadcasterId: string): Promise<KickChannelInfo> {
    const answer = await ask(token, '/v1/channels', { query: naming(broadcasterId) });
    if (!answer.ok) throw refusal(answer, 'get channel failed');
    const entry = entryOf(answer.body);
    if (entry) return readChannel(entry);
    // Logs the names of the members only, since their values could hold private data.
    console.warn('[kick] an answer without a channel, but with:', Object.keys(membersOf(answer.body)));
    throw new Error(t('Kick returned no channel for this account'));
  },

  /** Changes only what is given, and answers Kick's names of it. */
  async updateChannel(
    token: string,
    { title, categoryId, tags }: { title?: string; categoryId?: string | null; tags?: readonly string[] },
  ) {
    // Blank tags go before the limit is applied, so they take no place: 12 tags with one blank
    // leave 11, of which the first 10 are sent. An empty list is still sent as one, while
    // undefined leaves the tags out.
    const kept = tags?.map(tag => tag.trim()).filter(Boolean);
    // An empty title is sent, as only undefined omits it. An empty or null category is left out
    // and so can't clear the one on Kick.
    const json = {
      ...(title !== undefined && { stream_title: cut(title, TITLE_MAX) }),
      ...(categoryId && { category_id: Number(categoryId) }),
      ...(kept && { custom_tags: kept.slice(0, TAGS_MAX) }),
    };
    const updated = Object.keys(json);
    if (updated.length === 0) throw new Error('nothing to update');
    const answer = await ask(token, '/v1/channels', { method: 'PATCH', json });
    // Must come before the general check, which would hide the advice to reconnect.
    if (answer.status === 401 || answer.status === 403) {
      throw new Error(t('Kick refused the edit. Reconnect Kick in Platforms to allow editing stream info.'));
    }
    if (!answer.ok) throw refusal(answer, 'channel update failed');
    return { updated };
  },

  async getStreamKey(token: string, broadcasterId: string) {
    const answer = await ask(token, '/v1/channels', { query: naming(broadcasterId) });
    if (!answer.ok) throw new Error(toText(own(answer.body, 'message')) || `Kick answered ${answer.status}`);
    const stream = own(entryOf(answer.body), 'stream');
    const key = toText(own(stream, 'key'));
    // Kick can answer successfully and still leave out the key, so success alone isn't enough.
    if (!key) throw new Error(t("Kick didn't send the stream key. Reconnect Kick in Platforms to allow it."));
    return { key, server: toText(own(stream, 'url')) };
  },
});
