import { useEffect, useRef, useState } from 'react';

const easeOut = (part: number) => 1 - (1 - part) ** 3;

interface CountUp {
  /** How long it takes. */
  ms: number;
  /** False shows each value at once. */
  counts?: boolean;
  /** Where it begins when it appears. Without one, the first value is there at once. */
  from?: number;
  /** Changes of up to such a part of the value are there at once: nobody sees them count. */
  least?: number;
}

/** A number that counts up, or down, to each new value. */
export function useCountUp(value: number, { ms, counts = true, from: first = value, least = 0 }: CountUp) {
  const [shown, setShown] = useState(first);
  const last = useRef(first);

  useEffect(() => {
    const from = last.current;
    const show = (next: number) => {
      last.current = next;
      setShown(next);
    };
    if (!counts || Math.abs(value - from) <= value * least) return show(value);

    // People count in whole steps; only money has cents.
    const step = Number.isInteger(from) && Number.isInteger(value) ? Math.round : (next: number) => next;
    const start = performance.now();
    let frame = requestAnimationFrame(function count(now) {
      const part = Math.min(1, Math.max(0, now - start) / ms);
      const next = part < 1 ? step(from + (value - from) * easeOut(part)) : value;
      show(next);
      if (part < 1 && next !== value) frame = requestAnimationFrame(count);
    });
    return () => cancelAnimationFrame(frame);
  }, [value, ms, counts, least]);

  return counts ? shown : value;
}
