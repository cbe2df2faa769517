/*
 * Joins the parts that follow one TikTok LIVE. The connection hands each message to `onMessage`,
 * which picks a handler by the message's type; records of chat and events then leave through
 * `emit`, to the channel that is connected at that moment. Chat from the signed-in page enters by
 * `ingestPageChat` and goes through the same chat handler, marked as 'page'. The parts need one
 * another in a circle, so those created first reach the later ones through functions that run only
 * once all of them exist.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ChatMessage } from '#shared/records.ts';
import { guard } from '../../lib/guard.ts';
import type { Keeper } from '../../lib/keeper.ts';
import { createHeard } from '../../lib/savedSeen.ts';
import type { Wake } from '../../platforms/index.ts';
import type { Switches } from '../../switches.ts';
import { sanitizeOutboundMsg } from './boundary.ts';
import { createChat } from './chat.ts';
import type { LiveClientOptions } from './client.ts';
import { createConnection } from './connection.ts';
import type { TikTokMessage } from './decoder.ts';
import { createDiagnostics, type Log } from './diagnostics.ts';
import { createTiktokEvents, type LiveHandlers } from './events.ts';
import { createFeedLedger } from './feedLedger.ts';
import { lookupGift, sampleOf } from './giftCatalog.ts';
import { createGiftList } from './giftList.ts';
import { createGifts } from './gifts.ts';
import { readMsgId } from './payload.ts';
import { createUserNames } from './userNames.ts';

/** The last minutes of a busy room. */
const HEARD_MAX = 10_000;

interface Deps extends Pick<LiveClientOptions, 'addresses'> {
  keeper: Keeper;
  log: Log;
  wake: Pick<Wake, 'onWake'>;
  live: LiveHandlers;
  /** The signed-in page brings chat right now. */
  isPageFeedLive: () => boolean;
  t: Translate;
  verbose: Switches['tiktokDebug'];
}

/** Reads the chat and events of one TikTok LIVE, and takes the chat that the signed-in page brings beside it. */
export function createTiktok(deps: Deps) {
  const { keeper, addresses, log, wake, live, isPageFeedLive, t, verbose } = deps;
  const names = createUserNames();
  const heard = createHeard({ keeper, platform: 'tiktok', max: HEARD_MAX });
  // `listeners` is declared further down, so its keys are asked for by a function; reading them
  // right here would throw.
  const diagnostics = createDiagnostics({ log, handledTypes: () => Object.keys(listeners) });
  const ledger = createFeedLedger({
    log,
    heard,
    isPrimaryLive: () => connection.isLive(),
    isPageFeedLive,
  });
  const catalog = createGiftList({ keeper, addresses });
  // `onMessage` is hoisted, but `gifts` and `events` are constants from below: no callback that
  // uses them may run before `createTiktok` has got past their declarations.
  const connection = createConnection({
    addresses,
    gifts: catalog.gifts,
    onMessage,
    onFresh() {
      ledger.resetFeedStats();
      gifts.forget();
    },
    onAttempt() {
      diagnostics.reset();
      catalog.refresh();
    },
    onStreamEnd: () => events.streamEnd(),
    onTitle: live.onTitle,
    t,
  });

  // The channel is looked up for each record, so what comes after a disconnect, when there is no
  // channel, is dropped.
  function emit(message: ChatMessage) {
    const channel = connection.channel();
    channel?.onChat(sanitizeOutboundMsg(message, channel.username, diagnostics));
  }
  const chat = createChat({ emit, ledger, names, diagnostics, verbose: verbose.chat });
  // Asked anew each time, because the client and its room change with a reconnect. Empty without a
  // client or a room.
  const room = () => connection.client()?.room()?.id ?? '';
  const events = createTiktokEvents({ emit, live, names, diagnostics, room });
  const gifts = createGifts({ emit, diagnostics, verbose: verbose.gifts });

  // The keys have to equal the `type` of a message. A type without an entry is still noted by the
  // diagnostics, but nothing handles it.
  const listeners: Record<string, (data: unknown) => void> = {
    WebcastChatMessage: data => chat.handleChat(data),
    WebcastBarrageMessage: chat.handleBarrage,
    WebcastEmoteChatMessage: chat.handleEmote,
    WebcastLikeMessage: events.like,
    WebcastGiftMessage: gifts.handle,
    WebcastSocialMessage: events.social,
    WebcastMemberMessage: events.join,
    WebcastImDeleteMessage: events.deletion,
    WebcastRoomUserSeqMessage: events.viewers,
    WebcastControlMessage: events.control,
  };

  function onMessage({ type, data, error, past }: TikTokMessage) {
    const username = connection.channel()?.username ?? '';
    // Errors are noted only while the connection is live. A message may have an error and no data:
    // then it ends after this.
    if (error && connection.isLive()) {
      diagnostics.noteUndecodable(error, username);
      if (verbose.errors) console.warn('[tiktok] library error:', error.message);
    }
    if (!data) return;
    const id = readMsgId(data);
    // A message without an id counts as new and isn't remembered, or the first of them would make
    // repeats of all others. A known id stops a message only when it is also `past`; otherwise the
    // handlers get it.
    const isNew = !id || heard.add(id);
    // After a reconnect or a restart, a gift would be thanked for twice.
    if (past && !isNew) return;
    guard('tiktok', 'notes', () => diagnostics.noteDecoded(type, data));
    guard('tiktok', type, () => listeners[type]?.(data));
    // TikTok tells how many watch every few seconds: that is often enough. An end may be among what was missed.
    if (!past) guard('tiktok', 'gifts', gifts.countLost);
  }

  wake.onWake('tiktok chat', connection.reconnectNow);

  return {
    connect: connection.connect,
    disconnect: connection.disconnect,

    async sendMessage(text: string) {
      const client = connection.client();
      if (!client) throw new Error('TikTok not connected');
      if (!text.trim()) throw new Error('empty text');
      await client.send(text.trim());
      return true;
    },

    /** False once TikTok is switched off. A drop of the normal feed doesn't matter here. */
    ingestPageChat(data: unknown): boolean {
      // True says that the data was passed on, not that a line was shown: the chat handler may
      // still leave it out as a copy.
      if (!connection.channel() || !data) return false;
      guard('tiktok/feeds', 'page chat', () => chat.handleChat(data, 'page'));
      return true;
    },
    getFeedStats: ledger.getFeedStats,

    lookupGift: (nameOrId: unknown) => lookupGift(catalog.gifts(), nameOrId),
    catalogStatus() {
      const gifts = catalog.gifts();
      // The count is given without a client too, since the gift list doesn't depend on a
      // connection.
      if (!connection.client()) return { connected: false, count: gifts.length };
      const username = connection.channel()?.username ?? '';
      return { connected: true, username, count: gifts.length, sample: sampleOf(gifts) };
    },

    getChatStats: () => ({
      ...diagnostics.getChatStats(),
      username: connection.channel()?.username ?? null,
      connected: connection.client() !== null,
    }),
    getDecodedTypeStats: diagnostics.getDecodedTypeStats,
    getDecodedTypeLog: diagnostics.getDecodedTypeLog,
    getBadgeSnapshots: diagnostics.getBadgeSnapshots,

    stop() {
      connection.disconnect();
      ledger.stop();
      catalog.stop();
    },
  };
}
export type Tiktok = ReturnType<typeof createTiktok>;
