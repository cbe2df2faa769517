/*
 * Tells the shared Socket.IO dialler where the Streamlabs socket is, and picks the tips out of its
 * events. The token travels in the query, so no greeting is needed.
 */
import { isList, isObject, own } from '#shared/settings/rules.ts';
import { overSocketIo } from './socketIo.ts';

export const streamlabs = overSocketIo({
  locate({ address, token }) {
    const query = new URLSearchParams({ token, EIO: '3', transport: 'websocket' });
    return `${address}/socket.io/?${query}`;
  },
  /** Streamlabs also tells of other platforms' events, which the app hears of from those platforms themselves. */
  onEvent(name, event, feed) {
    const isTip = ['donation', 'tip'].includes(own(event, 'type') as string);
    if (name !== 'event' || !isTip || (own(event, 'for') ?? 'streamlabs') !== 'streamlabs') return;
    const sent = own(event, 'message');
    const items = isList(sent) ? sent : [sent];
    for (const item of items) {
      if (!isObject(item) || Object.keys(item).length === 0) continue;
      const { _id, id, name, from, amount, currency, message, isTest } = item;
      // The event's id can stand in only for a single tip. Several would share it, and those after
      // the first would pass for repeats.
      const eventId = items.length === 1 ? own(event, 'event_id') : undefined;
      feed.tip(_id || id || eventId, { user: name || from, amount, currency, message, isTest });
    }
  },
});
