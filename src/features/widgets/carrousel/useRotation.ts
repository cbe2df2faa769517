import { useEffect, useState } from 'react';

const LEAST_HOLD_MS = 600;
const LEAST_EXIT_MS = 120;

/** Which of so many tips is on, and whether it is on its way out. One alone stays where it is. */
export function useRotation(count: number, { switchMs, exitMs }: { switchMs: number; exitMs: number }) {
  const [turn, setTurn] = useState({ index: 0, isLeaving: false });
  const index = turn.index < count ? turn.index : 0;

  useEffect(() => {
    setTurn({ index, isLeaving: false });
    if (count < 2) return;
    const hold = Math.max(LEAST_HOLD_MS, switchMs || 6000);
    const leave = setTimeout(setTurn, hold, { index, isLeaving: true });
    const next = setTimeout(setTurn, hold + Math.max(LEAST_EXIT_MS, exitMs || 300), {
      index: (index + 1) % count,
      isLeaving: false,
    });
    return () => {
      clearTimeout(leave);
      clearTimeout(next);
    };
  }, [index, count, switchMs, exitMs]);

  return { index, isLeaving: turn.isLeaving };
}
