import { asNumber, itemsOf, own } from '#shared/settings/rules.ts';
import { orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';
import type { Dial, Feed } from './feed.ts';
import { openSocket } from './socket.ts';

interface Service {
  /** Where its socket is, with the token in it. */
  locate(options: { address: string; token: string; signal: AbortSignal }): string | Promise<string>;
  /** What it wants to hear first. */
  greeting?(token: string): [name: string, data: unknown];
  onEvent(name: unknown, data: unknown, feed: Feed): void;
}

const USUAL_TIMEOUT_MS = 60_000;
const QUICK_DROPS_MAX = 2;

/** As the handshake names it, within reason. */
const spanOf = (value: unknown, usual: number) => asNumber(10, 10 * 60_000, usual)(value);
const parse = (text: string): unknown => orElse(null, () => JSON.parse(text));

/** Socket.IO 2 over Engine.IO 3, of which a feed needs so little that it is written out here. */
export const overSocketIo =
  (service: Service): Dial =>
  ({ address, token, hasWorked: wasLetIn, feed, times }) => {
    /** Some hang up on a token that they refuse, without a word; others let it in and say goodbye at once. */
    let quickDrops = 0;
    let quickGoodbyes = 0;
    /** The token has been good for more than a moment: whoever sends it away now has trouble of their own. */
    let hasWorked = wasLetIn;

    function open(located: string) {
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
        if (service.greeting) socket.send(`42${JSON.stringify(service.greeting(token))}`);
        feed.joined();
      }

      const wasQuick = () => performance.now() - greetedAt < times.quickDropMs;

      function leave(isRefused: boolean) {
        const error = joined ? 'lost' : 'cant_reach';
        if (isRefused) feed.refuse('bad_token');
        else if (hasWorked && wasQuick()) feed.sentAway(error);
        else feed.retry(error);
      }
      /** A server that is restarted sends everybody away, and takes nobody for a while. */
      function sentAway() {
        hasWorked ||= joined && !wasQuick();
        leave(!hasWorked && (!joined || ++quickGoodbyes >= QUICK_DROPS_MAX));
      }

      const socket = openSocket({
        address: located,
        feed,
        onText(text) {
          if (text.startsWith('0')) greet(parse(text.slice(1)));
          else if (text === '3') silence.heard();
          else if (text === '2') socket.send('3');
          else if (text.startsWith('40')) join();
          else if (text.startsWith('41') || text.startsWith('44')) sentAway();
          else if (text.startsWith('42')) {
            const [name, data] = itemsOf(parse(text.slice(2)));
            hasWorked = true;
            service.onEvent(name, data, feed);
          }
        },
        onClose() {
          hasWorked ||= joined && !wasQuick();
          leave(!hasWorked && !joined && wasQuick() && ++quickDrops >= QUICK_DROPS_MAX);
        },
      });
      return () => {
        silence.stop();
        socket.leave();
      };
    }

    return () => {
      const leaving = new AbortController();
      const { signal } = leaving;
      let hangUp = () => {};
      async function dial() {
        const located = await service.locate({ address, token, signal });
        if (!signal.aborted) hangUp = open(located);
      }
      dial().catch(error => {
        if (signal.aborted) return;
        feed.noteError(error);
        feed.retry('cant_reach');
      });
      return () => {
        leaving.abort();
        hangUp();
      };
    };
  };
