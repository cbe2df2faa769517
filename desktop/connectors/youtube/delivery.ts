import type { ConnectorCallbacks } from '#shared/records.ts';
import { guard } from '../../lib/guard.ts';
import { classifyMessage, type LiveChatItem } from './items.ts';

const IDS_MAX = 2000;
const IDS_KEPT = 1000;

type Callbacks = Pick<ConnectorCallbacks, 'onChat' | 'onEvent'>;

/** Hands every message on once, whichever batches it comes in. */
export function createDelivery({ onChat, onEvent }: Callbacks) {
  /** In the order of their coming. */
  const known = new Set<string>();

  function note(items: readonly LiveChatItem[]) {
    for (const { id } of items) known.add(id);
    if (known.size <= IDS_MAX) return;
    for (const id of known) {
      if (known.size === IDS_KEPT) return;
      known.delete(id);
    }
  }

  return {
    /** These count as handed on. */
    note,
    /** Answers whether a message said that the chat is over. */
    deliver(items: readonly LiveChatItem[]): boolean {
      let over = false;
      for (const item of items) {
        if (known.has(item.id)) continue;
        known.add(item.id);
        const message = classifyMessage(item);
        if (message === 'ended') over = true;
        else if (message)
          guard('youtube', 'a message', () =>
            message.kind === 'event' ? onEvent(message) : onChat(message),
          );
      }
      note(items);
      return over;
    },
  };
}
export type Delivery = ReturnType<typeof createDelivery>;
