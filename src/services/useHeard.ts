import { useEffect, useRef } from 'react';
import { sayAgain } from './say.ts';

/** Says what a part of the page shows, each time it changes. */
export function useHeard(text: string) {
  const last = useRef(text);
  useEffect(() => {
    if (text && text !== last.current) sayAgain(text);
    last.current = text;
  }, [text]);
}
