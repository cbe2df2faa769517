import { createBackoff } from '../../lib/backoff.ts';
import { pause } from '../../lib/pause.ts';
import { createFreeLooking } from './freeLooking.ts';
import type { LiveChatItem } from './items.ts';
import type { ReadingDeps } from './session.ts';

const isTalk = ({ snippet }: LiveChatItem) => snippet.type === 'textMessageEvent';
/** To everybody who counts a stream, it comes with its start. */
const asNews = (item: LiveChatItem): LiveChatItem => ({
  ...item,
  snippet: { ...item.snippet, publishedAt: undefined },
});

/** Reading that lasted so long went well. */
const FINE_MS = 120_000;
/** Talk that is older is no news: a stream may run for days, and the app be closed for a night. */
const NEWS_MS = 30 * 60_000;

/**
 * Reads chat from YouTube's website, which costs nothing. The Data API only names the broadcast: posting and
 * moderating need to know it.
 */
export function createFreeReading(deps: ReadingDeps) {
  const {
    free,
    usage,
    following,
    delivery,
    shown,
    messageIds,
    looks,
    channelId,
    report,
    chatOver,
    expectNext,
  } = deps;
  const looking = createFreeLooking(deps);
  const hiccups = createBackoff({ steps: [3000, 10_000, 20_000, 40_000, 60_000], spread: 0 });
  let reading = false;
  /** Nothing has been read yet since the app started, or the PC woke up. */
  let isBack = true;

  function reportConnected(isNew = false) {
    const { startedAt, ...chat } = following.chat();
    const on = isNew && following.isOnAir() && { live: true, startedAt };
    report({ state: 'connected', ...chat, channelId: chat.channelId ?? channelId(), backup: true, ...on });
  }

  /** Of a chat's recent past, what would have been shown had it been read already. */
  function missed(video: string, past: LiveChatItem[]) {
    const writtenAt = ({ snippet }: LiveChatItem) => Date.parse(snippet.publishedAt ?? '');
    const isOldTalk = (item: LiveChatItem) => isTalk(item) && Date.now() - writtenAt(item) > NEWS_MS;
    // After a hiccup, or a restart of the app: what came before it is known by its ids.
    if (video === shown.video || shown.heard.goesOn(video))
      return isBack ? past.filter(item => !isOldTalk(item)) : past;
    const { startedAt } = following.chat();
    const from = Math.max(startedAt, shown.since());
    const hasBegunSince = following.isOnAir() && (startedAt ? startedAt >= shown.since() : shown.wasOff);
    return past.flatMap(item => {
      // Viewers pay in the waiting room, too.
      if (hasBegunSince && !isTalk(item)) return [asNews(item)];
      return writtenAt(item) >= from ? [item] : [];
    });
  }

  /** The chat is there, and so is its recent past. */
  function begin(video: string, past: LiveChatItem[]) {
    const news = missed(video, past);
    const isNew = video !== shown.video;
    isBack = false;
    shown.video = video;
    shown.heard.reads(video);
    reading = true;
    console.log(`[youtube] reading chat the free way (${video})`);
    // Before its first lines, which count for the stream that begins.
    reportConnected(isNew);
    delivery.deliver(news);
    delivery.note(past);
  }

  /** Reads until the chat is over. Answers whether there was one. */
  async function readChat(video: string, signal: AbortSignal): Promise<boolean> {
    let found = false;
    while (true) {
      const startedAt = performance.now();
      const { reason, detail } = await free.read(video, {
        signal,
        onItems(items, backlog) {
          messageIds.remember(items);
          if (backlog) {
            found = true;
            return begin(video, items);
          }
          hiccups.reset();
          delivery.deliver(items);
        },
      });
      reading = false;
      if (signal.aborted || reason !== 'failed') return found;

      if (performance.now() - startedAt >= FINE_MS) hiccups.reset();
      const delayMs = hiccups.next();
      usage.freeHiccup(detail);
      console.log(`[youtube] reading chat paused (${detail}, ${video}); trying again in ${delayMs / 1000} s`);
      report({ state: 'reconnecting', delayMs, attempt: hiccups.attempt(), broadcastId: video });
      await pause(delayMs, signal);
      if (signal.aborted) return found;
    }
  }

  return {
    isReading: () => reading,
    isResting: () => false,
    async follow(signal: AbortSignal) {
      hiccups.reset();
      isBack = true;
      // After the PC slept, the chat is known.
      let video = following.chat().liveChatId && following.chat().broadcastId;
      while (!signal.aborted) {
        video ||= await looking.findVideo(signal);
        if (!video || signal.aborted) return;
        const over = new AbortController();
        looking.nameBroadcast(
          video,
          AbortSignal.any([signal, over.signal]),
          () => reading && reportConnected(),
        );
        const found = await readChat(video, signal);
        over.abort();
        if (signal.aborted) return;

        // Where no chat was found, nothing new would make the API worth asking.
        if (found) expectNext();
        if (video === shown.video) chatOver();
        else looking.reportWaiting();
        video = null;
        await looks.wait(signal);
      }
    },
  };
}
