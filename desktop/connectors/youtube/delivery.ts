import type { ConnectorCallbacks } from '#shared/records.ts';
import { guard } from '../../lib/guard.ts';
import { rememberNow } from '../../lib/rememberNow.ts';
import type { YoutubeHeard } from './heard.ts';
import { classifyMessage, giftsInRow, type LiveChatItem } from './items.ts';

/** What a connection has handed on. */
export const createShown = (heard: YoutubeHeard) => ({
  heard,
  /** When the app began to follow the channel, or the PC woke up: what was written before is no news. */
  since: rememberNow(),
  /** Since then, the channel's page has shown no stream. */
  wasOff: false,
  /** The video whose chat was read last. */
  video: null as string | null,
});
export type Shown = ReturnType<typeof createShown>;

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent'> {
  shown: Shown;
  stickerPicture: (id: string) => string | null;
}

/** Hands every message on once, whichever batches it comes in. */
export function createDelivery({ onChat, onEvent, shown: { heard }, stickerPicture }: Deps) {
  /** What the item tells for the first time: 1 for a message, and for gifts how many. */
  function countNew(item: LiveChatItem) {
    const row = giftsInRow(item);
    if (row) return heard.addGifts(item.id, row);
    return heard.addMessage(item.id) ? 1 : 0;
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
