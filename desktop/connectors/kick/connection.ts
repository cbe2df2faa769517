import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ChatMessage, ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { coalesce } from '../../lib/coalesce.ts';
import { guard } from '../../lib/guard.ts';
import { createTimers } from '../../lib/timers.ts';
import type { ChatServer } from './chatServer.ts';
import { isOfStream, recordOf, senderSlug } from './events.ts';
import { watchFollowers } from './followers.ts';
import type { ChannelIds, KnownChannels } from './knownChannels.ts';
import type { Pictures } from './pictures.ts';
import { createReceivedSubs } from './receivedSubs.ts';
import { createRepeatedSubs, isOfChannel } from './repeatedSubs.ts';
import type { KickSite, KickSiteChannel } from './site.ts';
import type { ChatSocket } from './socket.ts';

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
  /** After the chat server has sent a guest away for good, and at most. */
  awayMs: 5 * 60_000,
  mostAwayMs: 30 * 60_000,
  /** How long the chat has to tell more of a subscription than the channel did. */
  chatFirstMs: 3000,
};

interface Deps extends Pick<ConnectorCallbacks, 'onChat' | 'onStatus'> {
  slug: string;
  site: KickSite;
  chatServer: ChatServer;
  knownChannels: KnownChannels;
  pictureOf: Pictures;
  followsAreNamed: () => boolean;
  onStream: () => void;
  t: Translate;
  times: typeof TIMES;
}

/** Pusher turned the connection itself down: the same key would be turned down again. */
const isRefusal = (code: number) => code >= 4000 && code <= 4099;
/** Kick's own server says so to a guest that it wants to hear nothing more of. */
const isForGood = (code: number) => (code >= 3500 && code <= 3999) || (code >= 4500 && code <= 4999);

/** Reads one channel until it is stopped. Nothing that a request or socket brings later leaves here then. */
export function createConnection(deps: Deps) {
  const { slug, site, chatServer, knownChannels, pictureOf, followsAreNamed, onStream, onChat, onStatus } =
    deps;
  const { t, times } = deps;
  const lookups = createBackoff({ base: times.retryMs, cap: 30 * times.retryMs, floor: times.lookupRetryMs });
  const sockets = createBackoff({ base: times.retryMs, cap: 30 * times.retryMs, floor: times.retryMs / 2 });
  const away = createBackoff({ base: times.awayMs, cap: times.mostAwayMs, floor: times.awayMs });
  const isRepeated = createRepeatedSubs();
  const markReceived = createReceivedSubs();
  const timers = createTimers();
  let channel: ChannelIds | null = null;
  let socket: ChatSocket | null = null;
  let isAway = false;
  let stopped = false;
  let stopFollowers = () => {};

  const later = coalesce(
    () => void (channel ? connect(channel) : lookUp()),
    () => (isAway ? away : channel ? sockets : lookups).next(),
  );

  function report(state: ConnectionStatus['state'], more: Partial<ConnectionStatus> = {}) {
    if (!stopped) guard('kick', 'reporting', () => onStatus({ platform: 'kick', state, ...more }));
  }

  function deliver(message: ChatMessage | null) {
    if (message && !stopped) guard('kick', 'handing on an event', () => onChat(message));
  }

  function handOn(name: string, data: unknown) {
    const record = recordOf(name, data);
    if (record && isRepeated(name, record, data)) return;
    if (record) markReceived(record, data);
    if (record && record.kind === undefined) record.avatarUrl = pictureOf(senderSlug(data));
    deliver(record);
  }

  async function lookUp() {
    let found: Pick<KickSiteChannel, 'id' | 'chatroomId' | 'followers'>;
    try {
      found = await site.fetchChannel(slug, times.lookupMs);
      if (found.id && found.chatroomId) knownChannels.note(slug, found);
    } catch (error) {
      if (stopped) return;
      const { status, message } = error as Error & { status?: number };
      const ids = status === 404 ? null : knownChannels.idsOf(slug);
      console.warn(`[kick] looking up "${slug}" failed${ids ? '; its chat is known' : ''}:`, message);
      if (!ids) return lookupFailed(status);
      found = { ...ids, followers: null };
    }
    if (stopped) return;
    lookups.reset();
    if (!found.id || !found.chatroomId)
      return report('error', { error: t('Chatroom not found for this channel') });
    channel = found;
    stopFollowers = watchFollowers({
      site,
      slug,
      followers: found.followers,
      areNamed: followsAreNamed,
      onFollow: deliver,
      everyMs: times.followersMs,
    });
    await connect(found, true);
  }

  function lookupFailed(status?: number) {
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
    later.request();
  }

  const refusal = (code: string | number) => ({
    error: t("Kick's chat server refused the connection ({code}).", { code }),
  });

  async function connect(ids: ChannelIds, isFirst = false) {
    isAway = false;
    try {
      const openSocket = await chatServer.find(ids.id, isFirst);
      if (!stopped) open(ids, openSocket);
    } catch (error) {
      if (stopped) return;
      report('error', refusal((error as Error).message));
      later.request();
    }
  }

  function open({ id, chatroomId }: ChannelIds, openSocket: Awaited<ReturnType<ChatServer['find']>>) {
    socket = openSocket({
      ...times,
      // The chat itself comes first.
      channels: [`chatrooms.${chatroomId}.v2`, `chatroom_${chatroomId}`, `channel.${id}`, `channel_${id}`],
      onConnected() {
        sockets.reset();
        away.reset();
        report('connected', { channel: slug });
      },
      onEvent(name, data) {
        if (isOfStream(name)) return guard('kick', 'looking at the stream', onStream);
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
    isAway = isForGood(code);
    const isRefused = isAway || isRefusal(code);
    if (isRefused) {
      console.warn(`[kick] the chat server refused the connection: ${code} ${reason}`);
      chatServer.refuse();
    }
    report('disconnected', isRefused ? refusal(code) : {});
    later.request();
  }

  report('connecting', { channel: slug });
  const ready = lookUp();

  return {
    slug,
    /** Ends with the first look at the channel, whatever came of it. */
    ready,
    hasSocket: () => socket !== null,
    reconnectNow() {
      lookups.reset();
      sockets.reset();
      if (later.pending()) later.flush();
      else socket?.end();
    },
    stop() {
      stopped = true;
      later.cancel();
      timers.stop();
      stopFollowers();
      socket?.end();
    },
  };
}
export type Connection = ReturnType<typeof createConnection>;
