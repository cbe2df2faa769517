import { useState } from 'react';
import type { FeedRow } from '../../../live/feed.ts';
import { useLatest } from '../../../services/useLatest.ts';
import { KEPT_LINES, useLogged, useStreamLog } from '../streamLog.ts';

const SHOWN = 24;

/** Why the lines stand still. */
export type Hold = 'pause' | 'chosen' | 'keyboard' | 'scrolled';

interface Shown {
  rows: readonly FeedRow[];
  /** Older ones have made room for them. */
  hasEarlier: boolean;
}
interface Frozen extends Shown {
  /** How many lines there had been. */
  lines: number;
  holds: ReadonlySet<Hold>;
}

const newestOf = (all: readonly FeedRow[]): Shown => ({
  rows: all.slice(-SHOWN),
  hasEarlier: all.length > SHOWN,
});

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
  const all = useLogged(chat, rows => rows);
  const latest = useLatest(all);
  const [frozen, setFrozen] = useState<Frozen | null>(null);
  return {
    ...(frozen ? { ...frozen, rows: leftOf(frozen.rows, all) } : newestOf(all)),
    hasChat: all.length > 0,
    isFrozen: frozen !== null,
    /** Lines that are scrolled away are of use to whoever sees them. Who hears the chat goes on listening. */
    isSilent: [...(frozen?.holds ?? [])].some(why => why !== 'scrolled'),
    missed: frozen ? Math.max(0, counts.lines() - frozen.lines) : 0,
    hold: (why: Hold, isHeld: boolean) =>
      setFrozen(old => {
        if ((old?.holds.has(why) ?? false) === isHeld) return old;
        const holds = new Set(old?.holds);
        if (isHeld) holds.add(why);
        else holds.delete(why);
        if (holds.size === 0) return null;
        return { ...(old ?? { ...newestOf(latest.current), lines: counts.lines() }), holds };
      }),
    /** `stays`: the one reason that still counts. */
    goOn: (stays?: Hold) =>
      setFrozen(old => (stays && old?.holds.has(stays) ? { ...old, holds: new Set([stays]) } : null)),
  };
}
