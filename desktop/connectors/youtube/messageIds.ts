import { itemsOf, own } from '#shared/settings/rules.ts';
import { keepNewest } from '../../lib/maps.ts';
import type { YoutubeAuth } from '../youtubeAuth/index.ts';
import type { LiveChatItem } from './items.ts';

const MAX = 1000;
/** Both ways of reading show the same time; a message further away is another one. */
const SAME_MS = 3000;

const textOf = ({ textMessageDetails, superChatDetails, displayMessage }: LiveChatItem['snippet']) =>
  textMessageDetails?.messageText ?? superChatDetails?.userComment ?? displayMessage ?? '';

interface Deps {
  auth: Pick<YoutubeAuth, 'listLiveChatMessages'>;
  liveChatId: () => string | null;
}

/** The website's ids mean nothing to the Data API, which deletes messages by its own. */
export function createMessageIds({ auth, liveChatId }: Deps) {
  const known = new Map<string, { author: string; text: string; at: number }>();

  return {
    remember(items: readonly LiveChatItem[]) {
      for (const { id, snippet, authorDetails } of items) {
        const { channelId: author } = authorDetails;
        const at = Date.parse(snippet.publishedAt ?? '') || Date.now();
        if (author) known.set(id, { author, text: textOf(snippet), at });
      }
      keepNewest(known, MAX);
    },
    /** The same id where YouTube doesn't list the message any more. */
    async apiMessageId(id: string, token: string): Promise<string> {
      const wanted = known.get(id);
      const chat = liveChatId();
      if (!wanted || !chat) return id;
      const { body } = await auth.listLiveChatMessages(token, chat);
      const near = (itemsOf(own(body, 'items')) as LiveChatItem[])
        .filter(item => item.id && item.authorDetails?.channelId === wanted.author)
        .map(({ id, snippet }) => ({
          id,
          same: textOf(snippet) === wanted.text,
          distance: Math.abs((Date.parse(snippet.publishedAt ?? '') || 0) - wanted.at),
        }))
        .filter(({ distance }) => distance <= SAME_MS)
        .sort((a, b) => Number(b.same) - Number(a.same) || a.distance - b.distance);
      return near[0]?.id ?? id;
    },
  };
}
export type MessageIds = ReturnType<typeof createMessageIds>;
