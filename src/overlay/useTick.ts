import { useEffect, useReducer } from 'react';

/** Draws again every `ms`, for what follows the clock: with each new minute where that is one; null rests. */
export function useTick(ms: number | null) {
  const [, draw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (ms === null) return;
    let timer: ReturnType<typeof setTimeout>;
    const wait = () => {
      timer = setTimeout(next, ms - (Date.now() % ms));
    };
    function next() {
      draw();
      wait();
    }
    wait();
    return () => clearTimeout(timer);
  }, [ms]);
}
