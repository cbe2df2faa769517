import type { Tell } from './joining.ts';
import type { StreamKeeper } from './stream/index.ts';

/** TikTok tells its viewer count every few seconds. */
const RECORD_GAP_MS = 30_000;

interface Deps {
  tell: Tell;
  live: Pick<StreamKeeper, 'set' | 'feedViewerGoal'>;
}

/** What TikTok tells of the live itself, which is no chat and never passes through it. */
export function createTiktokLive({ tell, live }: Deps) {
  let recordedAt = Number.NEGATIVE_INFINITY;

  return {
    onViewerCount(viewerCount: number) {
      live.set('tiktok', { viewerCount });
      live.feedViewerGoal('tiktok', viewerCount);
      if (performance.now() - recordedAt <= RECORD_GAP_MS) return;
      recordedAt = performance.now();
      tell('viewersCounted', 'tiktok', viewerCount);
    },
    onStreamEnd: () => live.set('tiktok', { live: false, confirmed: true }),
    onTitle: (title: string) => live.set('tiktok', { title }),
  };
}
