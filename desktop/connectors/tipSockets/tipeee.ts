/*
 * Asks TipeeeStream over HTTP where its socket is, and leaves the connection itself to the shared
 * Socket.IO dialler. Once let in, it joins the room named by the key and hands the donations it
 * hears of to the feed.
 */
import { isObject, own, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import type { Tip } from './feed.ts';
import { overSocketIo } from './socketIo.ts';

/** A donation as TipeeeStream writes it, and the id under which it comes again. */
export function readTipeee(sent: unknown): { id: unknown; tip: Tip } {
  const event = own(sent, 'event');
  // The facts may lie inside the event, beside it, or directly in what was sent; the first place
  // that holds an object wins.
  const facts = [own(event, 'parameters'), own(sent, 'parameters')].find(isObject) ?? sent;
  return {
    id: own(event, 'id'),
    tip: {
      user: own(facts, 'username') || own(facts, 'name'),
      amount: own(facts, 'amount'),
      currency: own(facts, 'currency'),
      message: own(facts, 'formattedMessage') || own(facts, 'message'),
    },
  };
}

export const tipeee = overSocketIo({
  async locate({ address, token, signal }) {
    const { body } = await askOutside(`${address}/v2.0/site/socket`, { signal });
    const found = own(body, 'datas');
    const place = new URL(toText(own(found, 'host')));
    // The key travels there: never in the clear, except to a stand-in.
    if (place.protocol !== new URL(address).protocol) throw new Error('TipeeeStream named no safe address');
    place.port = toText(own(found, 'port'));
    const query = new URLSearchParams({ access_token: token, EIO: '3', transport: 'websocket' });
    // Only the leading `http` is replaced, so `https` becomes `wss` and stays encrypted. `origin`
    // drops any path that the host came with.
    return `${place.origin.replace(/^http/, 'ws')}/socket.io/?${query}`;
  },
  /** Any name passes. */
  greeting: token => ['join-room', { room: token, username: 'sendaro' }],
  onEvent(name, sent, feed) {
    if (name !== 'new-event' || own(own(sent, 'event'), 'type') !== 'donation') return;
    const { id, tip } = readTipeee(sent);
    feed.tip(id, tip);
  },
});
