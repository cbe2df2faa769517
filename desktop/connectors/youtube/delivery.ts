import type { ConnectorCallbacks } from '#shared/records.ts';
import { guard } from '../../lib/guard.ts';
import { createSeen } from '../../lib/seen.ts';
import { classifyMessage, type LiveChatItem } from './items.ts';

const IDS_MAX = 2000;

/** What a connection has handed on. */
export const createShown = () => ({
  messages: createSeen(IDS_MAX),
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
export function createDelivery({ onChat, onEvent, shown: { messages }, stickerPicture }: Deps) {
  return {
    /** These count as handed on. */
    note(items: readonly LiveChatItem[]) {
      for (const { id } of items) messages.add(id);
    },
    /** Answers whether a message said that the chat is over. */
    deliver(items: readonly LiveChatItem[]): boolean {
      let over = false;
      for (const item of items) {
        const message = messages.add(item.id) ? classifyMessage(item, stickerPicture) : null;
        if (message === 'ended') over = true;
        else if (message?.kind === 'event') guard('youtube', 'an event', () => onEvent(message));
        else if (message) guard('youtube', 'a chat line', () => onChat(message));
      }
      return over;
    },
  };
}
export type Delivery = ReturnType<typeof createDelivery>;
