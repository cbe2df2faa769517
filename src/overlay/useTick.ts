import { useEffect, useReducer } from 'react';

/** Draws again every `ms`, for what follows the clock; null rests. */
export function useTick(ms: number | null) {
  const [, draw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (ms === null) return;
    const timer = setInterval(draw, ms);
    return () => clearInterval(timer);
  }, [ms]);
}
