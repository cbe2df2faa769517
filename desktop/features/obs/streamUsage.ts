import { createTimers } from '../../lib/timers.ts';

const SETTLE_MS = 5000;

/** The usage reports, which never fail. */
export interface Usage {
  feature(label: string, detail?: string, ms?: number): unknown;
  /** What OBS is set up with, in kinds and counts. */
  obsSnapshot(): Promise<unknown>;
  /** The app's own features that are switched on, in words. */
  featuresOn(): string;
}

/** What the maker hears of a stream, where the streamer lets it. */
export function createStreamUsage(usage: Usage) {
  const timers = createTimers();
  let liveSince = 0;
  let switches = 0;

  const lookAtObs = () => void usage.obsSnapshot().catch(() => {});

  return {
    connected() {
      usage.feature('OBS connected');
      timers.after(SETTLE_MS, lookAtObs);
    },
    started() {
      liveSince = Date.now();
      switches = 0;
      usage.feature('Went live', usage.featuresOn());
      lookAtObs();
    },
    switchedScene() {
      switches++;
    },
    ended() {
      const detail = switches ? `${switches} scene switch${switches === 1 ? '' : 'es'}` : '';
      usage.feature('Stream ended', detail, liveSince ? Date.now() - liveSince : undefined);
      liveSince = 0;
      switches = 0;
    },
    stop: timers.stop,
  };
}
export type StreamUsage = ReturnType<typeof createStreamUsage>;
