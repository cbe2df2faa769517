import type { Hub } from '../hub/index.ts';
import { guard } from '../lib/guard.ts';

/** Wipes the chat that is on stream. On the platforms themselves it stays. */
export function clearOverlayChat(hub: Pick<Hub, 'clearRecentChat' | 'broadcast'>) {
  guard('hub', 'clearing the recent chat', hub.clearRecentChat);
  hub.broadcast('clear', {});
}
