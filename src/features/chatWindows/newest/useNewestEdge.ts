import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { FeedRow } from '../../../live/feed.ts';
import { isMarking } from '../../../services/marking.ts';
import { useLatest } from '../../../services/useLatest.ts';

/** As near to its newest edge, the list follows what comes. */
const AT_EDGE_PX = 12;

/**
 * For a scrolling list of chat that keeps to its newest edge until the streamer reads further back, or marks a text, which
 * new rows would move away from under the pointer. Its box is turned round where the newest row stands at the bottom: the
 * browser then counts from that edge, and keeps to it by itself.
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

  const hasMarked = useRef(false);
  function look() {
    const distance = Math.abs(list.current!.scrollTop);
    const isAway = hasMarked.current || distance > AT_EDGE_PX;
    isNudged.current = !isAway && distance > 0;
    if (isAway !== (readTo !== null)) setReadTo(isAway ? newest : null);
  }
  const latest = useLatest(look);
  useEffect(() => {
    function onMark() {
      const isMarked = isMarking(list.current);
      if (isMarked === hasMarked.current) return;
      hasMarked.current = isMarked;
      // Away from the very edge, the browser holds the rows where they are.
      if (isMarked && list.current?.scrollTop === 0) list.current.scrollTop = isTop ? 1 : -1;
      if (list.current) latest.current();
    }
    document.addEventListener('selectionchange', onMark);
    return () => document.removeEventListener('selectionchange', onMark);
  }, [isTop]);

  return {
    list,
    isAway: readTo !== null,
    unread: readTo === null ? 0 : rows.filter(({ id, _backfill }) => id > readTo && !_backfill).length,
    onScroll: look,
    jump() {
      // What is still marked would hold the list where it is.
      if (hasMarked.current) getSelection()?.removeAllRanges();
      // A slower way would end short of the rows that come during it.
      list.current?.scrollTo({ top: 0, behavior: 'instant' });
    },
  };
}
export type NewestEdge = Pick<ReturnType<typeof useNewestEdge>, 'isAway' | 'unread' | 'jump'>;
