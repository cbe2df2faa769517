/*
 * Turns typed text into search results: each change waits 300 ms before `search` is asked, and at
 * most ten results are kept. Earlier results stay until the new answer or a failure replaces them.
 */
import { useEffect, useState } from 'react';
import { useLatest } from '../../services/useLatest.ts';
import type { TagResult } from './props.ts';

const SEARCH_AFTER = 300;
export const MOST_RESULTS = 10;

type Search = (text: string) => Promise<readonly TagResult[]>;

/** Looks up what is typed, once the typing rests. A text shorter than `least` finds nothing. */
export function useSearch(text: string, search: Search | undefined, least = 1) {
  const [found, setFound] = useState<readonly TagResult[]>([]);
  const [failed, setFailed] = useState(false);
  const [isSearching, setSearching] = useState(false);
  const latest = useLatest(search);

  useEffect(() => {
    const wanted = text.trim();
    if (wanted.length < least) {
      setFound([]);
      setFailed(false);
      setSearching(false);
      return;
    }
    setSearching(true);
    // Belongs to this run of the effect. Clearing the timer can't call back a request already
    // sent, so the cleanup sets this to false and a late answer is dropped.
    let newest = true;
    const timer = setTimeout(async () => {
      try {
        const answer = await latest.current?.(wanted);
        if (!newest) return;
        // No search function counts as nothing found, not as a failure.
        setFound(Array.isArray(answer) ? answer.slice(0, MOST_RESULTS) : []);
        setFailed(false);
      } catch {
        if (!newest) return;
        setFound([]);
        setFailed(true);
      }
      setSearching(false);
    }, SEARCH_AFTER);
    return () => {
      newest = false;
      clearTimeout(timer);
    };
  }, [text, least]);

  return { found, failed, isSearching, forget: () => setFound([]) };
}
