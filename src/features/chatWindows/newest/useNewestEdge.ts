import { useLayoutEffect, useRef, useState } from 'react';
import type { FeedRow } from '../../../live/feed.ts';

/** As near to its newest edge, the list follows what comes. */
const AT_EDGE_PX = 12;

/**
 * For a scrolling list of chat that keeps to its newest edge until the streamer reads further back. Its box is turned
 * round where the newest row stands at the bottom: the browser then counts from that edge, and keeps to it by itself.
 */
export function useNewestEdge<Box extends HTMLElement>(rows: readonly FeedRow[], isTop = false) {
  const list = useRef<Box>(null);
  /** The newest row when the streamer scrolled away; null while the list follows. */
  const [readTo, setReadTo] = useState<number | null>(null);
  const newest = (isTop ? rows[0] : rows.at(-1))?.id ?? 0;
  const isNudged = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each new row.
  useLayoutEffect(() => {
    if (!isNudged.current) return;
    // The browser holds on to a place a few pixels away from the edge, and would leave the new row behind it.
    isNudged.current = false;
    list.current?.scrollTo({ top: 0, behavior: 'instant' });
  }, [newest]);

  return {
    list,
    isAway: readTo !== null,
    unread: readTo === null ? 0 : rows.filter(({ id, _backfill }) => id > readTo && !_backfill).length,
    onScroll() {
      const distance = Math.abs(list.current!.scrollTop);
      const isAway = distance > AT_EDGE_PX;
      isNudged.current = !isAway && distance > 0;
      if (isAway !== (readTo !== null)) setReadTo(isAway ? newest : null);
    },
    jump: () => list.current?.scrollTo({ top: 0, behavior: 'smooth' }),
  };
}
export type NewestEdge = Pick<ReturnType<typeof useNewestEdge>, 'isAway' | 'unread' | 'jump'>;
