import { useEffect } from 'react';
import { useLatest } from './useLatest.ts';

/**
 * Reads at once, unless told otherwise, and then every `ms`, but not while nobody sees the page.
 * Another period starts over with a read; null stops.
 */
export function usePoll(read: () => void, ms: number | null, { atOnce = true } = {}) {
  const latest = useLatest(read);
  useEffect(() => {
    if (ms === null) return;
    if (atOnce) latest.current();
    const timer = setInterval(() => document.hidden || latest.current(), ms);
    return () => clearInterval(timer);
  }, [ms, atOnce]);
}
