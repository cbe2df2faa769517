import type { RelayFeedStatus } from '#shared/contract/relay.ts';

/** One stream of a feed. Only the streaming program itself begins one, never the picture that stands in for it. */
export interface FeedSession {
  active: boolean;
  /** Since when the platforms are held on the stand-in; 0 while they aren't. */
  holdingSince: number;
  /** When the streamer ended the stream, while the feed was still seen to be online; else 0. */
  endToldAt: number;
}

/** Still online so long after its end was told: it is streaming again. */
const END_PENDING_MS = 15_000;

export const NO_SESSION: FeedSession = { active: false, holdingSince: 0, endToldAt: 0 };

type Seen = Pick<RelayFeedStatus, 'ready' | 'online'>;

/** The session after one more look at its feed, and what the log should say of it. A `holdMs` of 0 holds nobody. */
export function nextSession(
  session: FeedSession,
  feed: Seen,
  at: number,
  holdMs: number,
): [FeedSession, string?] {
  const { active, holdingSince } = session;
  const endToldAt = at - session.endToldAt > END_PENDING_MS ? 0 : session.endToldAt;
  if (feed.online) {
    const back = `the stream is back after ${Math.round((at - holdingSince) / 1000)} s on the backup clip`;
    return [{ active: true, holdingSince: 0, endToldAt }, holdingSince ? back : undefined];
  }
  if (!active) return [NO_SESSION];
  if (endToldAt) return [NO_SESSION, 'stream ended on purpose; stopping the platforms'];
  // Nothing stands in for it, or nothing should.
  if (!feed.ready || holdMs === 0) return [NO_SESSION];
  if (!holdingSince) {
    const held = { active, holdingSince: at, endToldAt: 0 };
    return [held, 'the stream dropped, platforms stay up on the backup clip'];
  }
  if (at - holdingSince < holdMs) return [session];
  return [NO_SESSION, `nothing came back within ${Math.round(holdMs / 60_000)} min; ending the stream`];
}
