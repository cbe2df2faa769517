import { useEffect, useRef, useState } from 'react';

export const COUNT_MS = 700;

const easeOut = (part: number) => 1 - (1 - part) ** 3;

/** A number that counts up, or down, to each new value. The first one is there at once. */
export function useCountUp(value: number, counts: boolean) {
  const [shown, setShown] = useState(value);
  const last = useRef(value);

  useEffect(() => {
    const from = last.current;
    const show = (next: number) => {
      last.current = next;
      setShown(next);
    };
    if (!counts || from === value) return show(value);

    // People count in whole steps; only money has cents.
    const step = Number.isInteger(from) && Number.isInteger(value) ? Math.round : (next: number) => next;
    const start = performance.now();
    let frame = requestAnimationFrame(function count(now) {
      const part = Math.min(1, Math.max(0, now - start) / COUNT_MS);
      show(part < 1 ? step(from + (value - from) * easeOut(part)) : value);
      if (part < 1) frame = requestAnimationFrame(count);
    });
    return () => cancelAnimationFrame(frame);
  }, [value, counts]);

  return counts ? shown : value;
}
