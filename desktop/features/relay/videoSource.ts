import type { VideoStatus } from '#shared/contract/video.ts';

/** Recorded videos, which stream into the relay in place of the streaming program. */
export interface VideoSource {
  /** One streams, or is about to. */
  isOn(): boolean;
  /** Its name; "" while none streams. */
  nowPlaying(): string;
  status(): VideoStatus;
  stop(): Promise<void>;
  /** After each look at the main feed: whether a stream runs there. */
  onMainFeed(isActive: boolean): void;
}
