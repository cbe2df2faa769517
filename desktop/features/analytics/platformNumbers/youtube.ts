/*
 * Gathers what YouTube tells about the signed-in channel: its statistics, the latest uploads and
 * the running stream. This takes two rounds, as the first brings the ids of the videos that the
 * second asks about. The running stream is looked for by other means than the API, and its id then
 * leads to its numbers. Results pass through the shared store, for longer while units are to be
 * spared, and not at all when something is missing or there is no token.
 */
import type { YoutubeAnswer, YoutubeNumbers } from '#shared/contract/platformNumbers.ts';
import { itemsOf, own, textOrNull, toNumber, toText } from '#shared/settings/rules.ts';
import type { YoutubeAuth } from '../../../connectors/youtubeAuth/index.ts';
import type { YoutubeFree } from '../../../connectors/youtubeFree/index.ts';
import type { YoutubeUsage } from '../../../connectors/youtubeUsage/index.ts';
import { createCalls, type LastAnswers } from '../calls.ts';
import { KEPT_MS, type Kept } from './kept.ts';

/** While the day's units are to be spared. */
const EASED_KEPT_MS = 3 * 3_600_000;
/**
 * Both the page size of the uploads list and the limit for the ids asked about in one request.
 */
const VIDEOS = 10;
const PURPOSE = 'analytics page';

interface Deps {
  kept: Kept;
  auth: Pick<YoutubeAuth, 'api'>;
  free: Pick<YoutubeFree, 'findLive'>;
  usage: Pick<YoutubeUsage, 'easeOff'>;
  getAccessToken: () => Promise<string | null>;
  /** The signed-in channel's; empty while nobody is signed in. */
  channelId: () => string;
}

/** YouTube writes its numbers as text, and leaves out what it keeps to itself. */
const countOrNull = (value: unknown) => (toText(value) ? toNumber(value) : null);
/**
 * The order of `sizes` is the order of preference: the first with an address wins, and without any
 * it is null.
 */
const picture = (snippet: unknown, sizes: readonly string[]) =>
  sizes.map(size => toText(own(own(own(snippet, 'thumbnails'), size), 'url'))).find(Boolean) ?? null;

function channelOf(item: unknown): Pick<YoutubeNumbers, 'channel' | 'channelStats'> {
  // The request may have brought no item. Null then says "unknown", where zeros would look like
  // real numbers.
  if (!item) return { channel: null, channelStats: null };
  const [snippet, statistics] = [own(item, 'snippet'), own(item, 'statistics')];
  return {
    channel: {
      title: toText(own(snippet, 'title')),
      description: toText(own(snippet, 'description')),
      publishedAt: toText(own(snippet, 'publishedAt')),
      thumbnailUrl: picture(snippet, ['default']),
    },
    channelStats: {
      subscriberCount: countOrNull(own(statistics, 'subscriberCount')),
      viewCount: countOrNull(own(statistics, 'viewCount')),
      videoCount: countOrNull(own(statistics, 'videoCount')),
      hiddenSubCount: own(statistics, 'hiddenSubscriberCount') === true,
    },
  };
}

function videoOf(item: unknown): YoutubeNumbers['recentVideos'][number] {
  const [snippet, statistics] = [own(item, 'snippet'), own(item, 'statistics')];
  // Ordinary uploads have no such details. A video counts as live once it has a start but no end,
  // so a planned stream doesn't count yet.
  const live = own(item, 'liveStreamingDetails');
  return {
    id: toText(own(item, 'id')),
    title: toText(own(snippet, 'title')),
    publishedAt: toText(own(snippet, 'publishedAt')),
    thumbnailUrl: picture(snippet, ['medium', 'default']),
    viewCount: countOrNull(own(statistics, 'viewCount')),
    likeCount: countOrNull(own(statistics, 'likeCount')),
    commentCount: countOrNull(own(statistics, 'commentCount')),
    duration: textOrNull(own(own(item, 'contentDetails'), 'duration')),
    isLive: Boolean(own(live, 'actualStartTime')) && !own(live, 'actualEndTime'),
    concurrentViewers: countOrNull(own(live, 'concurrentViewers')),
  };
}

function liveOf(item: unknown, videoId: string): YoutubeNumbers['live'] {
  // Without an item there was either no running stream to ask about or no answer about it.
  if (!item) return { live: false };
  const { title, concurrentViewers, viewCount, likeCount } = videoOf(item);
  const startedAt = textOrNull(own(own(item, 'liveStreamingDetails'), 'actualStartTime'));
  return { live: true, videoId, title, startedAt, concurrentViewers, viewCount, likeCount };
}

/** The list of a channel's uploads goes by the channel's own id. */
const uploadsOf = (channelId: string) => (channelId.startsWith('UC') ? `UU${channelId.slice(2)}` : '');

export function createYoutubeNumbers({ kept, auth, free, usage, getAccessToken, channelId }: Deps) {
  async function read(token: string, id: string, last: LastAnswers) {
    const calls = createCalls(last);
    // A call without an answer gives no items, so the destructuring below yields undefined and the
    // rest goes on. The name is left empty for the running stream, whose numbers are soon out of
    // date.
    const items = async (path: string, name = '') => {
      const answer = await calls.ask(() => auth.api(token, path, { purpose: PURPOSE }), name);
      return itemsOf(own(answer?.body, 'items'));
    };
    // "UCabc" becomes "UUabc". An id of another form gives an empty text, and the uploads are then
    // skipped along with the videos that depend on them.
    const uploads = uploadsOf(id);
    // None of the three needs an answer of the others, so they run side by side.
    const [[channel], listed, liveId] = await Promise.all([
      items('/channels?part=statistics,snippet,brandingSettings&mine=true', 'channel'),
      uploads
        ? items(
            `/playlistItems?part=contentDetails&maxResults=${VIDEOS}&playlistId=${encodeURIComponent(uploads)}`,
            'uploads',
          )
        : [],
      calls.orNull(() => free.findLive(id)),
    ]);
    const ids = listed.slice(0, VIDEOS).map(item => toText(own(own(item, 'contentDetails'), 'videoId')));
    // The second round. With no ids or no running stream the request is left out, which also
    // spares its units. The running stream is asked about separately, as it need not be among the
    // latest uploads.
    const [videos, [live]] = await Promise.all([
      ids.length > 0
        ? items(
            `/videos?part=statistics,snippet,liveStreamingDetails,contentDetails&id=${ids.join(',')}`,
            'videos',
          )
        : [],
      liveId ? items(`/videos?part=liveStreamingDetails,statistics,snippet&id=${liveId}`) : [],
    ]);
    const numbers: YoutubeNumbers = {
      ok: true,
      connected: true,
      platform: 'youtube',
      ...channelOf(channel),
      recentVideos: videos.map(videoOf),
      live: liveOf(live, liveId ?? ''),
      fetchedAt: Date.now(),
    };
    // Three hours instead of half an hour while usage has to be eased off.
    const keepMs = usage.easeOff() ? EASED_KEPT_MS : KEPT_MS;
    // Incomplete numbers are returned but not kept, so the next visit asks again instead of
    // showing the gaps for half an hour.
    return { numbers, keepMs: calls.areComplete() ? keepMs : 0 };
  }

  return async (force: boolean): Promise<YoutubeAnswer> => {
    const id = channelId();
    if (!id) return { ok: true, connected: false, platform: 'youtube' };
    // The token is fetched inside the reader, so kept numbers are served without needing one.
    return kept.get<YoutubeAnswer>(`youtube:${id}`, force, async last => {
      const token = await getAccessToken();
      // Without a token the answer below says so, and its `keepMs` of 0 removes what was kept, so
      // the next call tries for a token again.
      if (token) return read(token, id, last);
      return {
        numbers: { ok: true, connected: false, platform: 'youtube', reason: 'token refresh failed' },
        keepMs: 0,
      };
    });
  };
}
