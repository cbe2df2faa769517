/*
 * Loads one live page, decodes what its chat socket and chat requests bring, counts the messages
 * and hands chat lines to `onChat`. The caller gives a new window to `listenTo` before its first
 * page; from there frames and bodies go through the decoder into `handle`. Meanwhile the timer set
 * by `start` runs `watch`, which reloads a silent page or reports that the stream is over. The run
 * doesn't stop itself: it calls `onOver` and counts on the caller to answer with `stop`, which
 * sets `ended` so that late messages are dropped.
 */
import type { TikTokPageCounts, TikTokPageStatus } from '#shared/contract/tiktok.ts';
import { clamp, cut, type Members, own } from '#shared/settings/rules.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { ShellWindow } from '../../shell/index.ts';
import type { HiddenPage } from '../signedInPage/index.ts';
import type { Decoder, TikTokMessage } from '../tiktok/decoder.ts';
import { count, isStreamEnd } from '../tiktok/payload.ts';
import { captureChat } from './capture.ts';

const WATCH_MS = 20_000;
/** The socket's heartbeat comes every ten seconds: this is a lost one, not a quiet chat. */
const STALL_MS = 90_000;
const RELOAD_GAP_MS = [60_000, 5 * 60_000] as const;
const STREAM_OVER_MS = 5 * 60_000;

interface Deps {
  page: HiddenPage;
  address: string;
  decoder: Decoder;
  log: (...words: unknown[]) => void;
  breadcrumb: (name: string, fields?: Members) => void;
  /** Since when the normal feed is away; none while it is connected. */
  primaryAwaySince: () => number | null;
  onChat: (data: Members) => unknown;
  onNews: () => void;
  /** There is nothing more to read. */
  onOver: (reason: string) => void;
}

/** In milliseconds; 0 where TikTok doesn't say. */
const sentAt = (data: unknown) => count(own(own(data, 'common'), 'createTime'));

export const noCounts = (): TikTokPageCounts => ({
  startedAt: 0,
  frames: 0,
  messages: 0,
  chats: 0,
  decodeErrors: 0,
  reloads: 0,
  lastFrameAt: 0,
  lastChatAt: 0,
  wsHost: '',
  wsOpenedAt: 0,
  stoppedReason: '',
  lastError: '',
});

/** Reads the chat of one live page, from its first load until the live is over. */
export function createRun(deps: Deps) {
  const { page, address, decoder, log, breadcrumb, primaryAwaySince, onChat, onNews, onOver } = deps;
  // Changed in place and not replaced: the caller keeps this object and still reads it when the
  // run is over.
  const counts = { ...noCounts(), startedAt: Date.now() };
  const types = new Map<string, number>();
  let ended = false;
  let loadStartedAt = 0;
  let lastReloadAt = 0;
  let reloadGap: number = RELOAD_GAP_MS[0];

  // A new load starts the silence afresh, so a page just reloaded gets its full 90 seconds before
  // it counts as stalled.
  const silence = () => Date.now() - Math.max(counts.lastFrameAt, loadStartedAt);

  function fail(what: string, error: unknown) {
    counts.lastError = `${what}: ${cut(messageOf(error), 200)}`;
  }

  async function load() {
    loadStartedAt = Date.now();
    // A load that fails after `stop` is not noted as an error.
    await page.load(address).catch(error => ended || fail('page load failed', error));
  }

  /** `isOld`: a page that opens is also given what was said before, such as that the live was interrupted. */
  function handle(messages: TikTokMessage[], isOld: (data: unknown) => boolean = () => false) {
    for (const { type, data, error } of messages) {
      if (ended) return;
      if (error) {
        counts.decodeErrors++;
        fail('frame decode', error);
        // One message that can't be decoded doesn't cost the others of its batch.
        continue;
      }
      counts.messages++;
      types.set(type || '?', (types.get(type || '?') ?? 0) + 1);
      if (data && type === 'WebcastChatMessage') {
        counts.chats++;
        counts.lastChatAt = Date.now();
        onChat(data);
      }
      if (type === 'WebcastControlMessage' && isStreamEnd(data) && !isOld(data)) {
        log('stream ended (control message)');
        // The caller calls `stop` within this call, so `ended` is set before the loop goes on and
        // the rest of the batch is dropped.
        onOver('stream ended');
      }
    }
  }

  function countReload() {
    counts.reloads++;
    lastReloadAt = Date.now();
  }

  function watch() {
    const away = primaryAwaySince();
    if (!page.window()) {
      countReload();
      log('capture page was gone; recreating');
      // Doesn't wait for the reload gap and doesn't widen it: that is for pages that are there but
      // silent.
      void load();
    } else if (away && Date.now() - Math.max(away, counts.lastFrameAt) > STREAM_OVER_MS) {
      // Both must be quiet for over five minutes: a frame from the page puts this off even while
      // the normal feed is away.
      onOver('stream over');
    } else if (silence() > STALL_MS && Date.now() - lastReloadAt > reloadGap) {
      const silentSec = Math.round(silence() / 1000);
      countReload();
      // Without frames the gap goes from 60 s to 120, 240 and then 300, where 480 is cut to the
      // upper limit.
      reloadGap = clamp(reloadGap * 2, ...RELOAD_GAP_MS);
      log(`no chat stream for ${silentSec}s; reloading page (reload #${counts.reloads})`);
      breadcrumb('reload', { silentSec, reloads: counts.reloads });
      void load();
      onNews();
    }
  }

  let watching: NodeJS.Timeout | undefined;

  return {
    start() {
      watching = setInterval(watch, WATCH_MS);
      void load();
    },
    counts,
    types,
    state(): TikTokPageStatus['state'] {
      // `lastFrameAt` is 0 before the first frame, which is far more than 90 seconds ago, so a
      // fresh run is `loading`.
      if (Date.now() - counts.lastFrameAt < STALL_MS) return 'capturing';
      return silence() < STALL_MS ? 'loading' : 'stalled';
    },

    /** A new window, before its first page. */
    async listenTo(window: ShellWindow) {
      await captureChat(window, {
        onSocketOpen(host) {
          if (ended) return;
          Object.assign(counts, { wsHost: host, wsOpenedAt: Date.now() });
          log(`chat socket opened (${host})`);
          breadcrumb('ws-open', { host });
          onNews();
        },
        onSocketClosed: () => breadcrumb('ws-closed'),
        onFrame(frame) {
          if (ended) return;
          counts.frames++;
          counts.lastFrameAt = Date.now();
          reloadGap = RELOAD_GAP_MS[0];
          if (counts.frames === 1) onNews();
          handle(decoder.decodeFrame(frame));
        },
        // An end in a body counts only when it was sent after the page began to load; one without
        // a time gives 0 and passes for old. Frames have no such check.
        onBody: body => handle(decoder.decodeResult(body), data => sentAt(data) <= loadStartedAt),
        onDetached(reason) {
          if (!ended) counts.lastError = `capture detached: ${reason}`;
        },
      }).catch(error => {
        fail('capture attach failed', error);
        log(counts.lastError);
      });
    },
    noteCrash(reason: string) {
      counts.lastError = `page crashed: ${reason}`;
      log(counts.lastError);
    },

    stop(reason: string) {
      // Set before the page closes, so that a detach caused by closing it doesn't overwrite
      // `lastError`.
      ended = true;
      clearInterval(watching);
      page.close();
      counts.stoppedReason = reason;
      const { frames, chats, reloads } = counts;
      log(`capture stopped (${reason}): frames=${frames} chats=${chats} reloads=${reloads}`);
      breadcrumb('stop', { reason, frames, chats, reloads });
    },
  };
}
export type Run = ReturnType<typeof createRun>;
