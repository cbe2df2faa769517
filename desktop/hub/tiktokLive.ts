import type { HubFeatures } from './features.ts';
import type { LiveStateKeeper } from './liveState.ts';
import type { Quietly } from './quietly.ts';

/** TikTok tells its viewer count every few seconds. */
const RECORD_GAP_MS = 30_000;

interface Deps {
  features: Partial<HubFeatures>;
  live: Pick<LiveStateKeeper, 'set' | 'feedViewerGoal'>;
  quietly: Quietly;
}

/** What TikTok tells of the live itself, which is no chat and never passes through it. */
export function createTiktokLive({ features, live, quietly }: Deps) {
  let recordedAt = 0;

  return {
    onViewerCount(viewerCount: number) {
      live.set('tiktok', { viewerCount });
      live.feedViewerGoal('tiktok', viewerCount);
      if (Date.now() - recordedAt <= RECORD_GAP_MS) return;
      recordedAt = Date.now();
      quietly('tiktok.viewers', () => features.streamAnalytics?.recordViewerCount('tiktok', viewerCount));
    },
    onStreamEnd: () => live.set('tiktok', { live: false, confirmed: true }),
  };
}
