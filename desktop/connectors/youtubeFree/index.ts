import { itemsOf, own } from '#shared/settings/rules.ts';
import { clockAhead } from '../../lib/clockAhead.ts';
import { type AskOutside, askOutside } from '../../lib/outside.ts';
import { pause } from '../../lib/pause.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import type { LiveChatItem } from '../youtube/items.ts';
import {
  CLIENT_VERSION,
  dig,
  isChannelId,
  isVideoId,
  nextOf,
  readChatPage,
  readLivePage,
  readViewers,
} from './pages.ts';
import { toItem } from './toItem.ts';
import { whyOf } from './whyOf.ts';

/** Amounts and "Member for 6 months" are read in English, and Europe's cookie question would hide the page. */
const HEADERS = {
  'user-agent':
    'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Safari/537.36',
  'accept-language': 'en-US,en;q=0.9',
  cookie: 'SOCS=CAI; CONSENT=YES+',
};
const TRIES = 3;
const RETRY_MS = 2000;

interface Deps {
  addresses: Pick<ServiceAddresses, 'youtubeSite'>;
  ask?: AskOutside;
}

interface Reading {
  signal: AbortSignal;
  /**
   * The first batch is the chat's recent past, `backlog`, and comes even when it is empty: from then on the chat is
   * being read.
   */
  onItems(items: LiveChatItem[], backlog: boolean): void;
}

/** "ended": the chat is over, or there is none. "failed": the website didn't answer as expected. */
export interface ReadingEnd {
  reason: 'ended' | 'failed' | 'closed';
  /** What went wrong in a few words, the same on every PC, and nothing from the page. */
  detail?: string;
}

/** Reads YouTube's website as a visitor does, which spends none of the Data API's daily units. */
export function createYoutubeFree({ addresses, ask = askOutside }: Deps) {
  async function fetch(path: string, { json, signal }: { json?: object; signal?: AbortSignal } = {}) {
    const method = json ? 'POST' : 'GET';
    const answer = await ask(addresses.youtubeSite + path, { method, json, signal, headers: HEADERS });
    if (!answer.ok) {
      throw Object.assign(new Error(`YouTube answered ${answer.status}`), { status: answer.status });
    }
    return answer;
  }

  const asClient = (clientVersion: string, more = {}) => ({
    client: { clientName: 'WEB', clientVersion, hl: 'en', ...more },
  });

  async function firstPage(videoId: string, signal?: AbortSignal) {
    const { text } = await fetch(`/live_chat?is_popout=1&v=${videoId}`, { signal });
    return readChatPage(text);
  }

  return {
    /** Reads a video's live chat until it ends by itself or through the signal. Never throws. */
    async read(videoId: string, { signal, onItems }: Reading): Promise<ReadingEnd> {
      if (!isVideoId(videoId)) return { reason: 'ended' };
      const page = await firstPage(videoId, signal).catch((error: Error) => error);
      if (page instanceof Error) return { reason: 'failed', detail: `chat page: ${whyOf(page)}` };
      if (!page) return { reason: 'ended' };

      const { key, clientVersion } = page;
      const path = `/youtubei/v1/live_chat/get_live_chat?prettyPrint=false${key && `&key=${encodeURIComponent(key)}`}`;
      let { next } = page;
      let backlog = true;
      let failures = 0;
      await pause(next.wait, signal);
      while (!signal.aborted) {
        const json = { context: asClient(clientVersion), continuation: next.continuation };
        const answer = await fetch(path, { json, signal })
          .then(({ body, headers }) =>
            body ? { body, aheadMs: clockAhead(headers) } : new Error('unreadable answer'),
          )
          .catch((error: Error) => error);
        if (signal.aborted) break;
        if (answer instanceof Error) {
          if (++failures === TRIES) return { reason: 'failed', detail: `chat check: ${whyOf(answer)}` };
          await pause(RETRY_MS * failures, signal);
          continue;
        }
        failures = 0;
        const { body, aheadMs } = answer;
        const chat = dig(body, 'continuationContents', 'liveChatContinuation');
        if (!chat) return { reason: 'ended' };
        const items = itemsOf(own(chat, 'actions'))
          .map(action => toItem(dig(action, 'replayChatItemAction', 'actions', 0) ?? action, aheadMs))
          .filter(item => item !== null);
        if (backlog || items.length > 0) onItems(items, backlog);
        backlog = false;
        const following = nextOf(own(chat, 'continuations'));
        if (!following) return { reason: 'ended' };
        next = following;
        await pause(items.length > 0 ? next.busyWait : next.wait, signal);
      }
      return { reason: 'closed' };
    },

    /** The channel's live video, or null. Fails when the page can't be fetched. */
    async findLive(channelId: string): Promise<string | null> {
      return isChannelId(channelId) ? readLivePage((await fetch(`/channel/${channelId}/live`)).text) : null;
    },

    /** How many watch a video now, and what it is called. Null when only the Data API can tell. */
    async viewers(videoId: string): Promise<ReturnType<typeof readViewers>> {
      if (!isVideoId(videoId)) return null;
      const json = { context: asClient(CLIENT_VERSION, { gl: 'US' }), videoId };
      return fetch('/youtubei/v1/updated_metadata?prettyPrint=false', { json }).then(
        ({ text }) => readViewers(text),
        () => null,
      );
    },
  };
}
export type YoutubeFree = ReturnType<typeof createYoutubeFree>;
