import type { Translate } from '#shared/platforms/capabilities.ts';
import type { SettingsTree } from '#shared/settings/index.ts';
import { isList, isText, itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import { type ApiAnswer, accepted, refusalOf, type YoutubeApi } from './api.ts';
import { titleForYoutube } from './title.ts';

export type YoutubeChannel = NonNullable<SettingsTree['youtubeAuth']['user']>;

const firstOf = (body: unknown) => itemsOf(own(body, 'items'))[0] ?? null;

/** The channel in an answer of `askChannel`; null when there is none. */
export function channelOf({ status, body }: ApiAnswer): YoutubeChannel | null {
  const item = status === 200 ? firstOf(body) : null;
  if (!item) return null;
  const snippet = own(item, 'snippet');
  const picture = (size: string) => toText(own(own(own(snippet, 'thumbnails'), size), 'url'));
  return {
    channelId: toText(own(item, 'id')),
    title: toText(own(snippet, 'title')),
    handle: toText(own(snippet, 'customUrl')),
    avatarUrl: picture('default') || picture('medium'),
    subscriberCount: toNumber(own(own(item, 'statistics'), 'subscriberCount')) || 0,
  };
}

/** What belongs to the signed-in channel rather than to its live chat. */
export function createChannelCalls(api: YoutubeApi, t: Translate) {
  const askChannel = (token: string) => api(token, '/channels?part=snippet,statistics&mine=true');

  /** The whole snippet of a broadcast, or null when YouTube doesn't know it. */
  async function getVideoSnippet(token: string, videoId: string, purpose = 'stream title') {
    const path = `/videos?part=snippet&id=${encodeURIComponent(videoId)}`;
    const answer = await api(token, path, { purpose });
    if (answer.status !== 200) throw refusalOf(answer, `could not read the broadcast (${answer.status})`);
    return own(firstOf(answer.body), 'snippet') ?? null;
  }

  return {
    /** The raw answer, which also tells why a sign-in can't be used. */
    askChannel,
    getMyChannel: async (token: string) => channelOf(await askChannel(token)),
    getVideoSnippet,

    async setVideoTitle(token: string, videoId: string, title: string) {
      const now = await getVideoSnippet(token, videoId);
      if (!now) throw new Error('YouTube did not return that broadcast');
      // The new snippet replaces the whole old one: what is left out would be wiped.
      const tags = own(now, 'tags');
      const defaultLanguage = own(now, 'defaultLanguage');
      const snippet = {
        title: titleForYoutube(title),
        categoryId: own(now, 'categoryId'),
        description: own(now, 'description') ?? '',
        ...(isList(tags) && { tags }),
        ...(isText(defaultLanguage) && defaultLanguage && { defaultLanguage }),
      };
      const answer = await api(token, '/videos?part=snippet', {
        method: 'PUT',
        json: { id: videoId, snippet },
      });
      if (!accepted(answer)) throw refusalOf(answer, `title update failed (${answer.status})`);
      return { updated: ['title'] };
    },

    /** Where the channel's streams go, with the key that stays the same for each of them. */
    async getStreamKey(token: string): Promise<{ key: string; server: string }> {
      const answer = await api(token, '/liveStreams?part=snippet,cdn,contentDetails&mine=true&maxResults=50');
      if (answer.status !== 200) throw refusalOf(answer, `YouTube answered ${answer.status}`);
      const ingestOf = (stream: unknown) => own(own(stream, 'cdn'), 'ingestionInfo');
      const streams = itemsOf(own(answer.body, 'items')).filter(stream =>
        own(ingestOf(stream), 'streamName'),
      );
      // The key of a past scheduled broadcast would stop working.
      const stream =
        streams.find(one => own(own(one, 'snippet'), 'isDefaultStream') === true) ??
        streams.find(one => own(own(one, 'contentDetails'), 'isReusable') === true);
      if (!stream) {
        throw new Error(
          t(
            'YouTube has no stream key for this channel yet. Open Go Live in YouTube Studio once (enabling live can take up to 24 hours), then try again.',
          ),
        );
      }
      const ingest = ingestOf(stream);
      return {
        key: toText(own(ingest, 'streamName')),
        server: toText(own(ingest, 'rtmpsIngestionAddress')) || toText(own(ingest, 'ingestionAddress')),
      };
    },
  };
}
