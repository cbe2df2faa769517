/*
 * Wraps the Data API's live chat and broadcast calls, turning loose JSON into checked, typed
 * values. Every request goes through the api function handed in, which counts it and resolves even
 * when YouTube refuses; each method then decides whether a refusal is thrown, answered with null
 * or passed on raw. No state is kept between calls, so the chat id that one call finds has to be
 * handed to the next by the caller.
 */
import { msg } from '#shared/msg.ts';
import { longestLine } from '#shared/platforms/list.ts';
import { cut, itemsOf, own, toNumber, toText, whole } from '#shared/settings/rules.ts';
import { accepted, refusalOf, type YoutubeApi } from './api.ts';
import { GoogleRefusal } from './refusal.ts';

/** Other refusals have reasons of their own, such as units that are used up. */
const PROTECTED = ['forbidden', 'modificationNotAllowed'];
const DELETE_REFUSED = msg(
  "YouTube doesn't let apps delete messages from the channel owner or its moderators. Remove it from the chat in YouTube Studio instead.",
);

/** YouTube rejects longer ones. */
const readTimeout = whole(1, 300, 60);

export interface ActiveLiveChat {
  /** A standing broadcast has a chat also while nothing is sent. */
  onAir: boolean;
  liveChatId: string;
  broadcastId: string;
  channelId: string;
  /** Milliseconds by this PC's clock; 0 while unknown. */
  startedAt: number;
}

export interface BroadcastLive {
  live: boolean;
  /**
   * Also 0 where YouTube gives no count, so it doesn't prove that nobody watches.
   */
  viewerCount: number;
  /**
   * By YouTube's own clock, without the shift that the active chat's start gets; 0 while unknown.
   */
  startedAt: number;
  title: string;
}

/**
 * A missing or unreadable date parses to NaN, which becomes 0 for unknown.
 */
const timeOf = (value: unknown) => Date.parse(toText(value)) || 0;

/** Reads, posts and moderates live chats, and finds the streamer's own. */
export function createLiveChatCalls(api: YoutubeApi) {
  // Takes a ready piece of the query. A refusal throws, so an empty list means that YouTube
  // answered and had none.
  async function broadcasts(token: string, which: string) {
    const answer = await api(token, `/liveBroadcasts?part=snippet,status&${which}&maxResults=5`);
    if (answer.status !== 200) throw refusalOf(answer);
    return { found: itemsOf(own(answer.body, 'items')), aheadMs: answer.aheadMs ?? 0 };
  }

  return {
    /**
     * The chat of the broadcast that is on, or else of the channel's standing one. Of several, the one of this video
     * counts, and then the newest.
     */
    async getActiveLiveChat(token: string, videoId?: string | null): Promise<ActiveLiveChat | null> {
      const active = await broadcasts(token, 'broadcastStatus=active&broadcastType=all');
      const onAir = active.found.length > 0;
      // The second question is asked, and paid for, only when nothing is on air. Its clock
      // difference is taken along with its list, so both come from the same answer.
      const { found, aheadMs } = onAir
        ? active
        : await broadcasts(token, 'broadcastType=persistent&mine=true');
      const item = found.find(one => own(one, 'id') === videoId) ?? found[0];
      const snippet = own(item, 'snippet');
      const liveChatId = toText(own(snippet, 'liveChatId'));
      // Covers both no broadcast at all and one that has no chat id.
      if (!liveChatId) return null;
      // Shifted to this PC's clock below: a start at 18:00 with the PC 5 minutes ahead becomes
      // 18:05. An unknown 0 is left as it is, since adding to it would make it look like a real
      // time.
      const startedAt = timeOf(own(snippet, 'actualStartTime'));
      return {
        onAir,
        liveChatId,
        broadcastId: toText(own(item, 'id')),
        channelId: toText(own(snippet, 'channelId')),
        startedAt: startedAt && startedAt + aheadMs,
      };
    },

    /** Null when YouTube doesn't say. */
    async getBroadcastLive(token: string, broadcastId: string): Promise<BroadcastLive | null> {
      // Without an id there is nothing to ask, and no units are spent.
      if (!broadcastId) return null;
      const path = `/videos?part=snippet,liveStreamingDetails&id=${encodeURIComponent(broadcastId)}`;
      const { status, body } = await api(token, path);
      // A refusal ends as null here instead of being thrown, so the caller can't tell it from a
      // video that YouTube doesn't know.
      const item = status === 200 ? itemsOf(own(body, 'items'))[0] : null;
      if (!item) return null;
      const details = own(item, 'liveStreamingDetails');
      const snippet = own(item, 'snippet');
      return {
        live: own(snippet, 'liveBroadcastContent') === 'live',
        viewerCount: toNumber(own(details, 'concurrentViewers')) || 0,
        startedAt: timeOf(own(details, 'actualStartTime')),
        title: toText(own(snippet, 'title')),
      };
    },

    // Hands back the raw answer, refusals included, so the caller has to check the status before
    // using the body.
    listLiveChatMessages(token: string, liveChatId: string, pageToken?: string | null) {
      const query = new URLSearchParams({
        liveChatId,
        part: 'id,snippet,authorDetails',
        maxResults: '200',
        ...(pageToken && { pageToken }),
      });
      return api(token, `/liveChat/messages?${query}`);
    },

    async sendLiveChatMessage(token: string, liveChatId: string, text: string) {
      // Cut to the longest line YouTube takes before it is sent; the rest of a longer text is
      // lost.
      const textMessageDetails = { messageText: cut(text, longestLine('youtube')) };
      const json = { snippet: { liveChatId, type: 'textMessageEvent', textMessageDetails } };
      const answer = await api(token, '/liveChat/messages?part=snippet', { method: 'POST', json });
      if (accepted(answer)) return answer.body;
      const { message, status, reason } = refusalOf(answer);
      // Status and reason are carried over into the new error, because withToken renews the key
      // only when it sees a 401.
      throw new GoogleRefusal(`youtube send chat failed: ${message}`, { status, reason });
    },

    async deleteLiveChatMessage(token: string, messageId: string) {
      const path = `/liveChat/messages?id=${encodeURIComponent(messageId)}`;
      const answer = await api(token, path, { method: 'DELETE' });
      if (accepted(answer)) return;
      const refusal = refusalOf(answer, `delete failed (${answer.status})`);
      // Only the words are replaced; status and reason stay those of the refusal.
      throw PROTECTED.includes(refusal.reason) ? new GoogleRefusal(DELETE_REFUSED, refusal) : refusal;
    },

    /** For so many seconds; without them for good. Lifting a ban takes the id that this answers. */
    async banLiveChatUser(token: string, liveChatId: string, channelId: string, durationSec?: unknown) {
      // Missing, null, 0 and an empty text all make the ban permanent, and no duration is sent
      // then.
      const temporary = Boolean(durationSec);
      const snippet = {
        liveChatId,
        type: temporary ? 'temporary' : 'permanent',
        bannedUserDetails: { channelId },
        ...(temporary && { banDurationSeconds: readTimeout(durationSec) }),
      };
      const answer = await api(token, '/liveChat/bans?part=snippet', { method: 'POST', json: { snippet } });
      if (!accepted(answer)) throw refusalOf(answer, `ban failed (${answer.status})`);
      return answer.body;
    },

    async unbanLiveChatUser(token: string, banId: string) {
      const path = `/liveChat/bans?id=${encodeURIComponent(banId)}`;
      // Any status from 200 to 299 counts as done, so an answer without a body, such as a 204, is
      // fine.
      const answer = await api(token, path, { method: 'DELETE' });
      if (!accepted(answer)) throw refusalOf(answer, `unban failed (${answer.status})`);
    },
  };
}
