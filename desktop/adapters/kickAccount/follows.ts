/*
 * Keeps a WebSocket to the relay open and hands each follow it tells of to `onChat`. `open` gets
 * the channel and a key, asks once for the subscription and connects; a closed socket or a missing
 * key leads back to `open` after a growing wait. The outer part holds at most one such listener,
 * replaces it on `start` and wakes it after the PC slept. `stopped` ends the cycle for good.
 */
import { WebSocket } from 'ws';
import type { ConnectorCallbacks } from '#shared/records.ts';
import { isObject, toText } from '#shared/settings/rules.ts';
import { follow } from '../../connectors/kick/index.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { coalesce } from '../../lib/coalesce.ts';
import { guard, orElse } from '../../lib/guard.ts';
import { watchSilence } from '../../lib/silence.ts';
import type { KickSession } from './session.ts';
import type { FollowSubscription } from './subscription.ts';

export const TIMES = { retryMs: 1000, pingMs: 30_000, dropMs: 60_000 };

interface Deps extends Pick<ConnectorCallbacks, 'onChat'> {
  session: KickSession;
  subscription: FollowSubscription;
  /** Of the service's relay. */
  relay: string;
  times: typeof TIMES;
}

/** Hears of every follow from the relay until it is stopped. What came meanwhile arrives with each new connection. */
function hearFollows({ session, subscription, relay, onChat, times }: Deps) {
  // With the usual `retryMs` of 1000 the base is 1 s, the cap 30 s and the floor half a second.
  const waits = createBackoff({ base: times.retryMs, cap: 30 * times.retryMs, floor: times.retryMs / 2 });
  const later = coalesce(open, waits.next);
  let socket: WebSocket | null = null;
  let subscribed = false;
  let stopped = false;
  const isOver = () => stopped;

  function heard(text: string) {
    // Text that isn't JSON becomes null and is dropped like other values that aren't objects.
    const sent = orElse<unknown>(null, () => JSON.parse(text));
    // Nobody knows how long they go on coming then: the channel's count is watched instead.
    if (!isObject(sent) || session.isExpired()) return;
    const event = { ...follow(toText(sent.username).trim()), avatarUrl: toText(sent.profilePicture) || null };
    console.log(`[kick/auth] ${event.user || 'somebody'} follows`);
    guard('kick/auth', 'handing on a follow', () => onChat(event));
  }

  async function open() {
    const broadcaster = await session.broadcaster().catch(() => '');
    const token = broadcaster && (await session.token().catch(() => null));
    // `stop` may have come during the waits above, when there was no socket yet for it to end.
    if (stopped) return;
    if (!token) return later.request();
    // Asked for once per listener, not per connection, and not awaited, so connecting doesn't wait
    // for it.
    if (!subscribed) void subscription.make(broadcaster, isOver);
    subscribed = true;
    connect(token, broadcaster);
  }

  function connect(token: string, broadcaster: string) {
    const query = new URLSearchParams({ broadcaster_user_id: broadcaster });
    // Only the leading "http" is replaced, so https becomes wss and http becomes ws.
    const opened = new WebSocket(`${relay.replace(/^http/i, 'ws')}/kick/stream?${query}`, {
      headers: { authorization: `Bearer ${token}` },
    });
    const silence = watchSilence({
      askAfterMs: times.pingMs,
      dropAfterMs: times.dropMs,
      // `ws` throws on a ping while the socket is still connecting.
      ask: () => opened.readyState === WebSocket.OPEN && opened.ping(),
      drop: () => opened.terminate(),
    });
    opened.on('open', () => {
      waits.reset();
      console.log('[kick/auth] event stream connected');
    });
    opened.on('pong', silence.heard);
    opened.on('message', data => {
      silence.heard();
      if (!stopped) heard(String(data));
    });
    // Without a listener Node would throw the error. Reconnecting is left to `close`, which
    // follows it.
    opened.on('error', error => {
      if (!stopped) console.warn('[kick/auth] event stream:', error.message);
    });
    opened.on('close', code => {
      silence.stop();
      socket = null;
      if (stopped) return;
      console.log(`[kick/auth] event stream closed (${code}); reconnecting`);
      later.request();
    });
    socket = opened;
  }

  void open();

  return {
    reconnect() {
      waits.reset();
      // During a wait the next try is made now. Otherwise the socket may be dead without knowing
      // it, and ending it makes `close` ask for a new one.
      if (later.pending()) later.flush();
      else socket?.terminate();
    },
    stop() {
      // Set before the socket ends, or its `close` would reconnect.
      stopped = true;
      later.cancel();
      socket?.terminate();
    },
  };
}

/** Every Kick follow with its name, as long as the streamer is signed in. */
export function createKickFollows({
  onWake,
  times,
  ...deps
}: Omit<Deps, 'times'> & {
  /** Runs it after every wake-up of the PC. */
  onWake: (reconnect: () => void) => void;
  times?: Partial<typeof TIMES>;
}) {
  const { session } = deps;
  let hearing: ReturnType<typeof hearFollows> | null = null;
  // Registered once: it looks up the current listener at each wake-up, so later starts and stops
  // are covered.
  onWake(() => hearing?.reconnect());

  function stop() {
    hearing?.stop();
    hearing = null;
  }

  return {
    start() {
      // A second `start` must not leave two listeners, which would report a follow twice.
      stop();
      if (session.configured() && session.connected()) {
        hearing = hearFollows({ ...deps, times: { ...TIMES, ...times } });
      }
    },
    stop,
  };
}
export type KickFollows = ReturnType<typeof createKickFollows>;
