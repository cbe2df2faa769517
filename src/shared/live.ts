/**
 * How the stream stands. "connecting": what is sent has reached nobody yet. "private": nobody but the streamer sees it.
 * "held": viewers see what stands in for a stream that broke off.
 */
export type StreamPhase = 'off' | 'connecting' | 'private' | 'live' | 'held' | 'ended';

export interface StreamView {
  phase: StreamPhase;
  /** When the stream that runs began, or the last one; 0 when none is known. */
  startedAt: number;
  /** Since when what sends it has had its line; 0 while nothing is sent yet. */
  steadySince: number;
  /** 0 while it runs. */
  endedAt: number;
  /** It has ended, and nobody ended it: OBS closed, crashed, or never got its line back. */
  brokeOff: boolean;
}

/** Viewers have a stream. */
export const isOnAir = (phase: StreamPhase) => phase === 'live' || phase === 'held';

/** Something is sent, whoever gets it. */
export const isSent = (phase: StreamPhase) => phase !== 'off' && phase !== 'ended';

/** How far a report can be trusted: the platform's own stream state, or only our chat connection being up. */
export type LiveSource = 'stream' | 'connector';

export interface PlatformLive {
  live: boolean;
  /** 0 while not live. */
  viewerCount: number;
  /** 0 while not live. */
  startedAt: number;
  source: LiveSource;
  /** It only hasn't noticed the end yet. */
  trails?: true;
}

export interface LiveSnapshot {
  /** In the order in which the platforms were first heard of. */
  platforms: Record<string, PlatformLive>;
  /** The stream as a whole. */
  session: { active: boolean; startedAt: number };
  stream: StreamView;
}

export interface ViewerTotal {
  total: number;
  sources: { platform: string; viewerCount: number }[];
}

/** Who is live, and how many watch on the platforms that the streamer counts. */
export interface LiveState extends LiveSnapshot {
  viewers: ViewerTotal;
}
