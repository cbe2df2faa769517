import type { ConnectorCallbacks } from '#shared/records.ts';
import { guard } from '../../lib/guard.ts';
import { keepNewest } from '../../lib/maps.ts';
import { createSeen } from '../../lib/seen.ts';
import { classifyMessage, giftsInRow, type LiveChatItem } from './items.ts';

const IDS_MAX = 2000;

/** What a connection has handed on. */
export const createShown = () => ({
  messages: createSeen(IDS_MAX),
  /** How many of each row of gifts: it comes again under its id, with a higher count. */
  gifts: new Map<string, number>(),
  /** When the app began to follow the channel, or the PC woke up: what was written before is no news. */
  since: Date.now(),
  /** The video whose chat was read last. */
  video: null as string | null,
});
export type Shown = ReturnType<typeof createShown>;

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent'> {
  shown: Shown;
  stickerPicture: (id: string) => string | null;
}

/** Hands every message on once, whichever batches it comes in. */
export function createDelivery({ onChat, onEvent, shown: { messages, gifts }, stickerPicture }: Deps) {
  /** What the item tells for the first time: 1 for a message, and for gifts how many. */
  function countNew(item: LiveChatItem) {
    const row = giftsInRow(item);
    if (!row) return messages.add(item.id) ? 1 : 0;
    const before = gifts.get(item.id) ?? 0;
    gifts.set(item.id, Math.max(before, row));
    keepNewest(gifts, IDS_MAX);
    return Math.max(0, row - before);
  }

  return {
    /** These count as handed on. */
    note(items: readonly LiveChatItem[]) {
      for (const item of items) countNew(item);
    },
    /** Answers whether a message said that the chat is over. */
    deliver(items: readonly LiveChatItem[]): boolean {
      let over = false;
      for (const item of items) {
        const news = countNew(item);
        const message = news ? classifyMessage(item, stickerPicture, news) : null;
        if (message === 'ended') over = true;
        else if (message?.kind === 'event') guard('youtube', 'an event', () => onEvent(message));
        else if (message) guard('youtube', 'a chat line', () => onChat(message));
      }
      return over;
    },
  };
}
export type Delivery = ReturnType<typeof createDelivery>;
