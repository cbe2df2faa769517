/** How far a report can be trusted: the platform's own stream state, or only our chat connection being up. */
export type LiveSource = 'stream' | 'connector';

export interface PlatformLive {
  live: boolean;
  /** 0 while not live. */
  viewerCount: number;
  /** 0 while not live. */
  startedAt: number;
  source: LiveSource;
}

export interface LiveSnapshot {
  /** In the order in which the platforms were first heard of. */
  platforms: Record<string, PlatformLive>;
  /** The stream as a whole. */
  session: { active: boolean; startedAt: number };
}

export interface ViewerTotal {
  total: number;
  sources: { platform: string; viewerCount: number }[];
}

/** Who is live, and how many watch on the platforms that the streamer counts. */
export interface LiveState extends LiveSnapshot {
  viewers: ViewerTotal;
}

/**
 * When the stream began, as far as a platform tells; 0 when none does. Where the app was opened in the middle of it, its
 * session is younger.
 */
export function liveSince({ platforms, session }: LiveSnapshot): number {
  const starts = [session, ...Object.values(platforms)].map(({ startedAt }) => startedAt).filter(Boolean);
  return starts.length > 0 ? Math.min(...starts) : 0;
}
