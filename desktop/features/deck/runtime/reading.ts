import { inTime } from '../../../lib/inTime.ts';

/** Whoever asks for pictures waits no longer for somebody outside. */
const PATIENCE_MS = 800;

interface Options<T> {
  ask: () => Promise<T>;
  /** Until it is asked again. */
  everyMs: number;
}

/** What somebody outside says of itself: asked once for all who want to know. A failure changes nothing. */
export function createReading<T>({ ask, everyMs }: Options<T>) {
  let known: T | undefined;
  let askedAt = Number.NEGATIVE_INFINITY;
  let asking: Promise<void> | null = null;

  function look() {
    askedAt = performance.now();
    const mine = ask().then(
      answer => {
        if (asking === mine) known = answer;
      },
      () => {},
    );
    asking = mine;
    void mine.then(() => {
      if (asking === mine) asking = null;
    });
  }

  return {
    async now(): Promise<T | undefined> {
      if (!asking && performance.now() - askedAt >= everyMs) look();
      if (asking) await inTime(PATIENCE_MS, asking, 'late').catch(() => {});
      return known;
    },
    /** Something has changed: the answer that is on its way is too old as well. */
    forget() {
      askedAt = Number.NEGATIVE_INFINITY;
      asking = null;
    },
  };
}
export type Reading<T> = ReturnType<typeof createReading<T>>;

/** A start that is worked out anew each time moves by milliseconds, and a clock would stumble. */
export function createSteadyStart() {
  let start = 0;
  return (next: number) => {
    if (Math.abs(next - start) > 1500) start = next;
    return start;
  };
}
