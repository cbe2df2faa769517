import { useEffect } from 'react';
import type { Feed } from '../../../live/feed.ts';

/** What comes pushes no row out while somebody reads further back, or is busy with one. */
export function useHeldRows(feed: Pick<Feed, 'hold'>, isReading: boolean) {
  useEffect(() => {
    feed.hold(isReading);
    return () => feed.hold(false);
  }, [feed, isReading]);
}
