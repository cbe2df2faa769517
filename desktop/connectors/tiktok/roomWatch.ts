import { pause } from '../../lib/pause.ts';

const CHECK_MS = 120_000;
/** Where TikTok gives no answer, the missing chat alone would soon end the live. */
const RETRY_MS = 30_000;
/** TikTok's answers waver: one "not live" ends nobody's stream. */
const MISSES = 2;

interface Watched {
  isLive: () => Promise<boolean | undefined>;
  /** It may go on: also where TikTok didn't say. */
  onLook: () => void;
  onOver: () => void;
}

/** Follows one live by TikTok's own word: its chat can be away while it goes on, or stay open when it is over. */
export function watchRoomLive({ isLive, onLook, onOver }: Watched) {
  const stopping = new AbortController();
  const { signal } = stopping;

  async function watch() {
    let misses = 0;
    let live: boolean | undefined = true;
    while (misses < MISSES) {
      await pause(live === undefined ? RETRY_MS : CHECK_MS, signal);
      live = signal.aborted ? undefined : await isLive();
      if (signal.aborted) return;
      if (live !== undefined) misses = live ? 0 : misses + 1;
      if (misses < MISSES) onLook();
    }
    onOver();
  }
  void watch();
  return () => stopping.abort();
}
