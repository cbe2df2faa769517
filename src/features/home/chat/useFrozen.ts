import { useState } from 'react';
import type { FeedRow } from '../../../live/feed.ts';
import { KEPT_LINES, useLogged, useStreamLog } from '../streamLog.ts';

const SHOWN = 24;

interface Frozen {
  rows: readonly FeedRow[];
  /** How many lines there had been. */
  lines: number;
}

/** What is left of frozen rows: one that a moderator took off is gone, and not merely pushed out by newer ones. */
export function leftOf(
  frozen: readonly FeedRow[],
  now: readonly FeedRow[],
  isFull = now.length >= KEPT_LINES,
) {
  const oldest = isFull ? now[0]!.id : 0;
  const ids = new Set(now.map(({ id }) => id));
  return frozen.filter(({ id }) => id < oldest || ids.has(id));
}

/** The newest lines, which stand still while the streamer reads or aims at one. */
export function useFrozenChat() {
  const { chat, counts } = useStreamLog();
  const newest = useLogged(chat, rows => rows);
  const [frozen, setFrozen] = useState<Frozen | null>(null);
  return {
    rows: frozen ? leftOf(frozen.rows, newest) : newest.slice(-SHOWN),
    hasChat: newest.length > 0,
    isFrozen: frozen !== null,
    missed: frozen ? Math.max(0, counts.lines() - frozen.lines) : 0,
    freeze: () => setFrozen(old => old ?? { rows: newest.slice(-SHOWN), lines: counts.lines() }),
    unfreeze: () => setFrozen(null),
  };
}
