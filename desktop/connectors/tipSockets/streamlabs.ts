import { asNumber, isList, isObject, itemsOf, own } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';
import type { Dial, Feed } from './feed.ts';
import { openSocket } from './socket.ts';

const USUAL_TIMEOUT_MS = 60_000;
const QUICK_DROPS_MAX = 2;

/** As the handshake names it, within reason. */
const spanOf = (value: unknown, usual: number) => asNumber(10, 10 * 60_000, usual)(value);
const parse = (text: string): unknown => orElse(null, () => JSON.parse(text));

/** Streamlabs also tells of other platforms' events, which the app hears of from those platforms themselves. */
function handOn(frame: unknown, feed: Feed) {
  const [name, event] = itemsOf(frame);
  const isTip = ['donation', 'tip'].includes(own(event, 'type') as string);
  if (name !== 'event' || !isTip || (own(event, 'for') ?? 'streamlabs') !== 'streamlabs') return;
  const sent = own(event, 'message');
  const items = isList(sent) ? sent : [sent];
  for (const item of items) {
    if (!isObject(item) || Object.keys(item).length === 0) continue;
    const { _id, id, name, from, amount, currency, message, isTest } = item;
    const eventId = items.length === 1 ? own(event, 'event_id') : undefined;
    feed.tip(_id || id || eventId, { user: name || from, amount, currency, message, isTest });
  }
}

/** Socket.IO 2 over Engine.IO 3, of which a feed needs so little that it is written out here. */
export const streamlabs: Dial = ({ address, token, feed, times }) => {
  const query = new URLSearchParams({ token, EIO: '3', transport: 'websocket' });
  /** Streamlabs hangs up on a token that it refuses, without a word. */
  let quickDrops = 0;

  return () => {
    let joined = false;
    let greetedAt = Number.NEGATIVE_INFINITY;
    let silence = watch(times.pingMs, times.silenceMs);

    function watch(askAfterMs: number, dropAfterMs: number) {
      return watchSilence({
        askAfterMs,
        dropAfterMs,
        ask: () => socket.send('2'),
        drop: () => feed.retry('lost'),
      });
    }

    function greet(handshake: unknown) {
      greetedAt = performance.now();
      const pingMs = spanOf(own(handshake, 'pingInterval'), times.pingMs);
      silence.stop();
      silence = watch(pingMs, pingMs + spanOf(own(handshake, 'pingTimeout'), USUAL_TIMEOUT_MS));
    }

    function join() {
      joined = true;
      quickDrops = 0;
      feed.joined();
    }

    const socket = openSocket({
      address: `${address}/socket.io/?${query}`,
      feed,
      onText(text) {
        if (text.startsWith('0')) greet(parse(text.slice(1)));
        else if (text === '3') silence.heard();
        else if (text === '2') socket.send('3');
        else if (text.startsWith('40')) join();
        else if (text.startsWith('41') || text.startsWith('44')) feed.refuse('bad_token');
        else if (text.startsWith('42')) handOn(parse(text.slice(2)), feed);
      },
      onClose() {
        const wasQuick = !joined && performance.now() - greetedAt < times.quickDropMs;
        if (wasQuick && ++quickDrops >= QUICK_DROPS_MAX) feed.refuse('bad_token');
        else feed.retry(joined ? 'lost' : 'cant_reach');
      },
    });

    return () => {
      silence.stop();
      socket.leave();
    };
  };
};
