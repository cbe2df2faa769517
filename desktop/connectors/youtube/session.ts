import type { Translate } from '#shared/platforms/capabilities.ts';
import type { ConnectionStatus, ConnectorCallbacks } from '#shared/records.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { pause } from '../../lib/pause.ts';
import { rememberNow } from '../../lib/rememberNow.ts';
import type { YoutubeAuth } from '../youtubeAuth/index.ts';
import type { YoutubeFree } from '../youtubeFree/index.ts';
import type { YoutubeUsage } from '../youtubeUsage/index.ts';
import type { YtStream } from '../ytStream/index.ts';
import { createApiReading } from './apiReading.ts';
import { type Broadcasts, createBroadcasts } from './broadcasts.ts';
import { createDelivery, type Delivery, type Shown } from './delivery.ts';
import { createFollowing, type Following } from './following.ts';
import { createFreeReading } from './freeReading.ts';
import { createLookWaits, type LookWaits } from './lookWaits.ts';
import { createMessageIds, type MessageIds } from './messageIds.ts';
import type { Stickers } from './stickers.ts';
import { type GetAccessToken, withToken } from './withToken.ts';

const HOUR_MS = 3_600_000;
const STARTING_MS = 120_000;

export interface YoutubeServices {
  auth: Pick<YoutubeAuth, 'api' | 'getActiveLiveChat' | 'listLiveChatMessages' | 'sendLiveChatMessage'>;
  free: Pick<YoutubeFree, 'read' | 'findLive'>;
  openStream: YtStream;
  stickers: Stickers;
  /** The streamer is live on another platform. */
  isLiveElsewhere: () => boolean;
  usage: Pick<YoutubeUsage, 'spend' | 'hit' | 'freeHiccup' | 'easeOff' | 'view'>;
  t: Translate;
}

export interface ConnectOptions extends Pick<ConnectorCallbacks, 'onChat' | 'onEvent' | 'onStatus'> {
  getAccessToken: GetAccessToken;
  /** The signed-in channel, by which its live stream is found on the website. */
  getChannelId?: () => string | null;
  /** Chat comes from the website alone, and the Data API's units are spared. */
  freeFirst?: boolean;
}

/** What both ways of reading share. */
export interface ReadingDeps extends YoutubeServices {
  getAccessToken: GetAccessToken;
  channelId: () => string | null;
  broadcasts: Broadcasts;
  following: Following;
  delivery: Delivery;
  shown: Shown;
  messageIds: MessageIds;
  looks: LookWaits;
  report(status: Omit<ConnectionStatus, 'platform'>): void;
  chatOver(): void;
  /** A chat that was being read has just ended, and the next broadcast may be near. */
  expectNext(): void;
}

interface Reading {
  /** Runs until the signal ends it. By itself it only ends when there is no use in going on. */
  follow(signal: AbortSignal): Promise<void>;
  isReading(): boolean;
  /** YouTube asked for a rest, which nothing cuts short. */
  isResting(): boolean;
}

/** Follows the live chats of one channel from connecting to disconnecting. */
export function startSession(
  services: YoutubeServices,
  options: ConnectOptions & { isSending: () => boolean; shown: Shown },
) {
  const { auth, usage, t } = services;
  const { getAccessToken, getChannelId, onStatus, isSending, freeFirst, shown } = options;
  const following = createFollowing();
  const looks = createLookWaits(services.isLiveElsewhere);
  const isStarting = () => performance.now() - toldAt < STARTING_MS;
  const broadcasts = createBroadcasts({ auth, usage, getAccessToken, isSending, isStarting, t });
  const messageIds = createMessageIds({ auth, liveChatId: () => following.chat().liveChatId });
  let toldAt = Number.NEGATIVE_INFINITY;
  let run = new AbortController();
  let gaveUp = false;

  const report: ReadingDeps['report'] = status => onStatus({ platform: 'youtube', ...status });

  const deps: ReadingDeps = {
    ...services,
    getAccessToken,
    channelId: () => getChannelId?.() ?? null,
    broadcasts,
    following,
    delivery: createDelivery({ ...options, stickerPicture: services.stickers.pictureOf }),
    shown,
    messageIds,
    looks,
    report,
    chatOver() {
      following.leave();
      report({ state: 'ended' });
    },
    expectNext() {
      toldAt = Number.NEGATIVE_INFINITY;
      broadcasts.forget();
      looks.expect();
    },
  };
  const reading: Reading = freeFirst ? createFreeReading(deps) : createApiReading(deps);

  async function start() {
    run.abort();
    run = new AbortController();
    const { signal } = run;
    const retries = createBackoff({ base: 1000, cap: 60_000, floor: 1000 });
    while (!signal.aborted) {
      try {
        await reading.follow(signal);
        gaveUp = !signal.aborted;
        return;
      } catch (error) {
        if (signal.aborted) return;
        report({ state: 'error', error: (error as Error).message });
        const delayMs = retries.next();
        report({ state: 'reconnecting', delayMs, attempt: retries.attempt() });
        await pause(delayMs, signal);
      }
    }
  }

  report({ state: 'connecting' });
  start();

  return {
    chat: following.chat,
    openBroadcast: following.openBroadcast,
    apiMessageId: messageIds.apiMessageId,
    async sendMessage(text: string) {
      const { liveChatId } = following.chat();
      if (!liveChatId) throw new Error(broadcasts.trouble()?.error ?? 'no active live chat');
      return withToken(getAccessToken, token => auth.sendLiveChatMessage(token, liveChatId, text));
    },
    /** A stream started on this PC. */
    expectBroadcast() {
      // A standing broadcast has a chat too, and is none that begins.
      const known = (following.isOnAir() && following.chat().liveChatId) || reading.isReading();
      if (gaveUp || known || reading.isResting() || performance.now() - toldAt < HOUR_MS) return;
      toldAt = performance.now();
      broadcasts.forget();
      looks.expect();
    },
    /** After sleep every connection is dead, even one that still looks open. */
    wakeUp() {
      if (gaveUp || reading.isResting()) return;
      shown.since = rememberNow();
      shown.wasOff = false;
      broadcasts.retry();
      looks.expect();
      start();
    },
    stop: () => run.abort(),
  };
}
