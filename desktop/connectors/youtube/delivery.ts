import type { ConnectorCallbacks } from '#shared/records.ts';
import { guard } from '../../lib/guard.ts';
import { createSeen } from '../../lib/seen.ts';
import { classifyMessage, type LiveChatItem } from './items.ts';

const IDS_MAX = 2000;

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent'> {
  stickerPicture: (id: string) => string | null;
}

/** Hands every message on once, whichever batches it comes in. */
export function createDelivery({ onChat, onEvent, stickerPicture }: Deps) {
  const seen = createSeen(IDS_MAX);

  return {
    /** These count as handed on. */
    note(items: readonly LiveChatItem[]) {
      for (const { id } of items) seen.add(id);
    },
    /** Answers whether a message said that the chat is over. */
    deliver(items: readonly LiveChatItem[]): boolean {
      let over = false;
      for (const item of items) {
        const message = seen.add(item.id) ? classifyMessage(item, stickerPicture) : null;
        if (message === 'ended') over = true;
        else if (message?.kind === 'event') guard('youtube', 'an event', () => onEvent(message));
        else if (message) guard('youtube', 'a chat line', () => onChat(message));
      }
      return over;
    },
  };
}
export type Delivery = ReturnType<typeof createDelivery>;
