import { msg } from '#shared/msg.ts';
import { createBackoff } from '../../lib/backoff.ts';
import { pause } from '../../lib/pause.ts';
import type { PageLook } from './lookWaits.ts';
import type { ReadingDeps } from './session.ts';

const NO_CHAT = msg(
  "YouTube shows no chat for this stream. In YouTube Studio, check that the video isn't private and that its chat is on.",
);

/** Finds the streamer's live video on the channel's page, and asks the Data API which broadcast it is. */
export function createFreeLooking({
  free,
  broadcasts,
  following,
  shown,
  looks,
  channelId,
  report,
  t,
}: ReadingDeps) {
  const offline = createBackoff({ base: 1000, cap: 60_000 });

  function reportWaiting() {
    const trouble = following.isOnAir() ? { error: t(NO_CHAT) } : broadcasts.trouble();
    report(trouble ? { state: 'error', ...trouble } : { state: 'waiting_for_broadcast' });
  }

  /** Fails without internet: there is no use in asking the API then either. */
  async function lookAtPage(): Promise<PageLook> {
    const channel = following.chat().channelId ?? channelId();
    if (!channel) return undefined;
    return free.findLive(channel).catch((error: Error) => {
      if ('status' in error) return undefined;
      throw error;
    });
  }

  async function choose(page: PageLook, signal: AbortSignal): Promise<string | null> {
    const { liveChatId, broadcastId } = following.chat();
    if (liveChatId && page && page === broadcastId) return page;
    if (broadcasts.rest(page) === 0) {
      const found = await broadcasts.find(page);
      if (signal.aborted) return null;
      if (found) {
        following.followChat(found);
        return found.broadcastId;
      }
      if (!broadcasts.trouble()) following.leave();
    }
    // Only the API knows of a private stream.
    if (page === null && !liveChatId) following.leave();
    if (page) following.see(page);
    return page ?? null;
  }

  return {
    reportWaiting,

    /** Looks until there is a video to read; null once the signal ends it. */
    async findVideo(signal: AbortSignal): Promise<string | null> {
      offline.reset();
      while (!signal.aborted) {
        try {
          const page = await lookAtPage();
          shown.wasOff ||= page === null;
          offline.reset();
          const video = signal.aborted ? null : await choose(page, signal);
          if (video || signal.aborted) return video;
          reportWaiting();
          await looks.wait(signal);
        } catch (error) {
          if (signal.aborted) break;
          report({ state: 'error', error: (error as Error).message });
          await looks.wait(signal, offline.next());
        }
      }
      return null;
    },

    /**
     * For a video that is being read already: it may show on the website before the API knows it, or while the API is
     * out of order.
     */
    async nameBroadcast(video: string, signal: AbortSignal, onNamed: () => void) {
      while (!following.chat().liveChatId) {
        await pause(broadcasts.rest(video), signal);
        if (signal.aborted) return;
        const found = await broadcasts.find(video);
        if (signal.aborted) return;
        if (found?.broadcastId !== video) continue;
        following.followChat(found);
        onNamed();
      }
    },
  };
}
