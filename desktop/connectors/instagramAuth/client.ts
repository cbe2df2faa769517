import { pathPart } from '#shared/pathPart.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import type { InstagramSession } from '#shared/settings/signIns.ts';
import { openRealtime, type Realtime, type RealtimeEars } from './realtime.ts';

/** What the app asks of Instagram. A refusal fails with its HTTP status as `statusCode`. */
export interface InstagramClient {
  /** An account's stories, which name its live. */
  story(userId: string): Promise<unknown>;
  /** The comments of a live since a time, as Instagram counts it. */
  comments(broadcastId: string, since: number): Promise<unknown>;
  listen(broadcastId: string, ears: RealtimeEars): Realtime;
}

interface Reached {
  /** The host of the private API. */
  address: string;
  /** Its realtime channel has one address only: a stand-in has none. */
  realtime: boolean;
}

const TIMEOUT_MS = 15_000;
/** Asked for every two seconds: enough for a rush. */
const MOST_COMMENTS = 50;

/** Restores a client without asking Instagram anything. Its library is large, so it is loaded when first needed. */
export async function buildClientFromSession(
  { dsUserId, cookieJarJson }: InstagramSession,
  { address, realtime }: Reached,
): Promise<InstagramClient> {
  const { IgApiClient } = await import('instagram-private-api');
  const ig = new IgApiClient();
  ig.state.generateDevice(dsUserId || 'anon');
  try {
    if (cookieJarJson) await ig.state.deserializeCookieJar(cookieJarJson as string);
  } catch {
    // The reason would quote the cookies.
    throw new Error("the saved sign-in can't be read; sign in to Instagram again");
  }

  async function get(url: string, qs: Record<string, string | number>): Promise<unknown> {
    try {
      const { body } = await ig.request.send({
        url,
        qs,
        baseUrl: address,
        // The library itself would send the session to whoever answers in Instagram's name.
        strictSSL: true,
        timeout: TIMEOUT_MS,
      });
      return body;
    } catch (error) {
      // The library's own errors carry the whole request, and would take the cookies into the log.
      const { message, response } = error as Error & { response?: { statusCode?: number } };
      throw Object.assign(new Error(message), { statusCode: response?.statusCode });
    }
  }

  /** Where the realtime channel is to begin. */
  async function inbox() {
    const page = await get('/api/v1/direct_v2/inbox/', { limit: 20, thread_message_limit: 10 }).catch(
      () => null,
    );
    return {
      seq_id: toNumber(own(page, 'seq_id') ?? 0),
      snapshot_at_ms: toNumber(own(page, 'snapshot_at_ms') ?? Date.now()),
    };
  }

  return {
    story: userId =>
      get(`/api/v1/feed/user/${pathPart(userId)}/story/`, {
        supported_capabilities_new: JSON.stringify(ig.state.supportedCapabilities),
      }),
    comments: (broadcastId, since) =>
      get(`/api/v1/live/${pathPart(broadcastId)}/get_comment/`, {
        num_comments_requested: MOST_COMMENTS,
        last_comment_ts: since,
      }),
    listen(broadcastId, ears) {
      if (!realtime) return { ready: Promise.reject(new Error('there is no realtime channel')), close() {} };
      return openRealtime(ig, broadcastId, inbox(), ears);
    },
  };
}
