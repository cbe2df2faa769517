/*
 * Follows one Kick channel: looks up its ids, renews the chat key, opens the chat socket and
 * starts watching followers. Incoming events become records, lose their repeats, get marked and
 * are handed to `onChat`, while the state of the connection goes to `onStatus`. Failed lookups and
 * closed sockets both end in `later`, which tries again after a growing wait. The shared
 * `channel`, `socket`, `refused` and `stopped` decide what a late answer may still do.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ChatMessage, ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { coalesce } from '../../lib/coalesce.ts';
import { guard } from '../../lib/guard.ts';
import { createTimers } from '../../lib/timers.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import type { KnownKey } from './chatKey.ts';
import { recordOf, senderSlug } from './events.ts';
import { watchFollowers } from './followers.ts';
import type { Pictures } from './pictures.ts';
import { createReceivedSubs } from './receivedSubs.ts';
import { createRepeatedSubs, isOfChannel } from './repeatedSubs.ts';
import type { KickSite, KickSiteChannel } from './site.ts';
import { type ChatSocket, openChatSocket } from './socket.ts';

export const TIMES = {
  handshakeMs: 10_000,
  pingMs: 20_000,
  dropMs: 45_000,
  followersMs: 25_000,
  /** The first wait before another try; a name is looked up less eagerly than a dropped chat is opened again. */
  retryMs: 1000,
  lookupRetryMs: 5000,
  /** There is no chat before the channel is found: on a busy computer, a look cut short only begins anew. */
  lookupMs: 30_000,
  /** How long the chat has to tell more of a subscription than the channel did. */
  chatFirstMs: 3000,
};

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onStatus'> {
  slug: string;
  site: KickSite;
  addresses: Pick<ServiceAddresses, 'kickPusher'>;
  chatKey: KnownKey;
  pictureOf: Pictures;
  followsAreNamed: () => boolean;
  t: Translate;
  times: typeof TIMES;
}

/** Pusher turned the connection itself down: the same key would be turned down again. */
const isRefusal = (code: number) => code >= 4000 && code <= 4099;

/** Reads one channel until it is stopped. Nothing that a request or socket brings later leaves here then. */
export function createReader(deps: Deps) {
  const { slug, site, addresses, chatKey, pictureOf, followsAreNamed, onChat, onStatus, t, times } = deps;
  // Lookups and sockets count their failures apart, so trouble with one doesn't lengthen the waits
  // of the other. With the default TIMES both are capped at 30 s, with floors of 5 s and 0.5 s.
  const lookups = createBackoff({ base: times.retryMs, cap: 30 * times.retryMs, floor: times.lookupRetryMs });
  const sockets = createBackoff({ base: times.retryMs, cap: 30 * times.retryMs, floor: times.retryMs / 2 });
  const isRepeated = createRepeatedSubs();
  const markReceived = createReceivedSubs();
  const timers = createTimers();
  let channel: KickSiteChannel | null = null;
  let socket: ChatSocket | null = null;
  let refused = false;
  let stopped = false;
  let stopFollowers = () => {};

  // What to do is chosen when the wait is over: with a channel found, only the socket is opened
  // again; without one, the lookup starts over.
  const later = coalesce(
    () => void (channel ? connect(channel) : lookUp()),
    () => (channel ? sockets : lookups).next(),
  );

  function report(state: ConnectionStatus['state'], more: Partial<ConnectionStatus> = {}) {
    if (!stopped) guard('kick', 'reporting', () => onStatus({ platform: 'kick', state, ...more }));
  }

  function deliver(message: ChatMessage | null) {
    if (message && !stopped) guard('kick', 'handing on an event', () => onChat(message));
  }

  // Repeats must go first. `markReceived` forgets a receiver at their first sub, so a second
  // report let through would appear as a sub they bought themselves.
  function handOn(name: string, data: unknown) {
    const record = recordOf(name, data);
    if (record && isRepeated(name, record)) return;
    if (record) markReceived(record, data);
    if (record && record.kind === undefined) record.avatarUrl = pictureOf(senderSlug(data));
    deliver(record);
  }

  async function lookUp() {
    let found: KickSiteChannel;
    try {
      found = await site.fetchChannel(slug, times.lookupMs);
    } catch (error) {
      if (!stopped) lookupFailed(error as Error & { status?: number });
      return;
    }
    // `stop()` may have run during the request. The same check after renewing the key keeps a
    // socket from being opened that nobody would end.
    if (stopped) return;
    lookups.reset();
    if (!found.id || !found.chatroomId)
      return report('error', { error: 'Chatroom not found for this channel' });
    channel = found;
    await chatKey.renew(found.id);
    if (stopped) return;
    open(found);
    // Reached once per reader: with `channel` set, later tries go through `connect` and don't come
    // back here, so there is one follower watch for `stop()` to end.
    stopFollowers = watchFollowers({
      site,
      slug,
      followers: found.followers,
      areNamed: followsAreNamed,
      onFollow: deliver,
      everyMs: times.followersMs,
    });
  }

  function lookupFailed({ status, message }: Error & { status?: number }) {
    console.warn(`[kick] looking up "${slug}" failed:`, message);
    report(
      'error',
      status === 404
        ? {
            reason: 'not_found',
            error: t('Kick has no channel called {name}. Check the spelling.', { name: slug }),
          }
        : {
            error: t(
              "Couldn't look up your Kick channel just now. Kick sometimes blocks this for a few minutes; Sendaro keeps trying.",
            ),
          },
    );
    // A name that Kick doesn't know is tried again too, as the channel may appear later.
    later.request();
  }

  async function connect(place: KickSiteChannel) {
    // A refused key is replaced before the next try. After an ordinary drop the current one is
    // used again.
    if (refused) await chatKey.renew(place.id);
    refused = false;
    if (!stopped) open(place);
  }

  // The key is read anew for each socket, so a renewed one takes effect here. Both ids are needed:
  // one names the chatroom's channel, the other the channel's own events.
  function open({ id, chatroomId }: KickSiteChannel) {
    const { key, cluster } = chatKey.get();
    const query = 'protocol=7&client=sendaro&version=1.0.0&flash=false';
    socket = openChatSocket({
      ...times,
      address: `${addresses.kickPusher.replace('{cluster}', cluster)}/app/${key}?${query}`,
      channels: [`chatrooms.${chatroomId}.v2`, `channel.${id}`],
      onConnected() {
        // Reset only once the connection is established, so tries that fail before that keep
        // lengthening the wait.
        sockets.reset();
        report('connected', { channel: slug });
      },
      // A chat report at 0 s is handled at once; the channel's at 0.2 s waits until 3.2 s. That is
      // within the 10 s in which `isRepeated` pairs them, so the chat's report is kept and the
      // channel's dropped.
      onEvent(name, data) {
        // The chat's own report knows the months, and how many subs were given.
        if (isOfChannel(name)) timers.after(times.chatFirstMs, () => handOn(name, data));
        else handOn(name, data);
      },
      onError: error => report('error', { error }),
      onClose: closed,
    });
  }

  function closed(code: number, reason: string) {
    socket = null;
    if (stopped) return;
    // Code 4001 counts as a refusal and leads to a new key; 1006, a lost connection, does not.
    refused = isRefusal(code);
    if (refused) console.warn(`[kick] the chat server refused the connection: ${code} ${reason}`);
    report('disconnected', {
      ...(refused && { error: t("Kick's chat server refused the connection ({code}).", { code }) }),
    });
    later.request();
  }

  report('connecting', { channel: slug });
  const ready = lookUp();

  return {
    slug,
    /** Ends with the first look at the channel, whatever came of it. */
    ready,
    hasSocket: () => socket !== null,
    // During a wait, the pending try runs now. Otherwise the socket is ended, and its closing asks
    // for the next try, with the wait starting from the beginning again.
    reconnectNow() {
      lookups.reset();
      sockets.reset();
      refused = false;
      if (later.pending()) later.flush();
      else socket?.end();
    },
    stop() {
      // Set first, so that the close event from `end()` neither reports nor asks for another try.
      // Stopping the timers drops channel events that are still held back.
      stopped = true;
      later.cancel();
      timers.stop();
      stopFollowers();
      socket?.end();
    },
  };
}
export type Reader = ReturnType<typeof createReader>;
