/*
 * Loops for as long as `usage.view().hitAt` is set: each round picks a video, reads its chat until
 * that ends, then pauses for the time `read` answers. `shown.video` outlives a round, so a backlog
 * is handed on when it continues the same chat, and only noted when it belongs to another.
 */
import { pause } from '../../lib/pause.ts';
import type { ReadingDeps } from './session.ts';

const NO_VIDEO_MS = 60_000;
const HICCUP_MS = 15_000;

type Deps = Pick<ReadingDeps, 'free' | 'usage' | 'following' | 'delivery' | 'shown' | 'channelId' | 'report'>;

/** Shows chat from the website while the Data API's allowance is used up. */
export function createBackupReading({ free, usage, following, delivery, shown, channelId, report }: Deps) {
  let run: AbortController | null = null;
  let reading = false;

  async function findVideo() {
    const { broadcastId, channelId: owner } = following.chat();
    const channel = owner ?? channelId();
    return broadcastId ?? (channel ? free.findLive(channel).catch(() => null) : null);
  }

  /** Answers how long to wait before the next try. */
  async function read(signal: AbortSignal) {
    const video = await findVideo();
    if (!video || signal.aborted) return NO_VIDEO_MS;
    const { reason } = await free.read(video, {
      signal,
      onItems(items, backlog) {
        // The API's ids are others: what it showed already can't be told from what a hiccup swallowed.
        if (!backlog || video === shown.video) delivery.deliver(items);
        else delivery.note(items);
        if (!backlog) return;
        shown.video = video;
        reading = true;
        following.see(video);
        console.log(`[youtube] daily allowance used up: reading chat the backup way (${video})`);
        report({ state: 'connected', ...following.chat(), backup: true });
      },
    });
    reading = false;
    // `following` stays as it is after a failure, so the next round goes back to the same video.
    if (signal.aborted || reason === 'failed') return HICCUP_MS;
    // Without this, `findVideo` would answer the finished broadcast again instead of looking at
    // the channel's page.
    following.forget();
    report({ state: 'waiting_for_broadcast', backup: true });
    return NO_VIDEO_MS;
  }

  async function start() {
    if (run) return;
    run = new AbortController();
    const { signal } = run;
    following.leave();
    while (!signal.aborted && usage.view().hitAt) await pause(await read(signal), signal);
    // After `stop`, `run` may already hold a newer loop's controller, so only a loop that ended by
    // itself clears it.
    if (!signal.aborted) run = null;
  }

  return {
    start,
    isReading: () => reading,
    stop() {
      run?.abort();
      run = null;
      reading = false;
      shown.video = null;
    },
  };
}
