import { pause } from '../../lib/pause.ts';

const MINUTE = 60_000;

/** What the channel's page says: its live video, "not live", or nothing (no answer, or nobody to look for). */
export type PageLook = string | null | undefined;

interface Now {
  page: PageLook;
  /** This PC is streaming. */
  sending: boolean;
  /** It has just begun to, and YouTube takes some seconds to put a stream on air. */
  isStarting: boolean;
  /** The day's units are to be spared. */
  easing: boolean;
}

/** How long an answer of the Data API stands before another one is worth the day's units. */
export function answerHolds({ page, sending, isStarting, easing }: Now): number {
  if (!page && isStarting) return 0;
  if (page === undefined) return easing ? 15 * MINUTE : 0;
  if (page) return 15 * MINUTE;
  if (!sending) return 120 * MINUTE;
  return easing ? 60 * MINUTE : 15 * MINUTE;
}

const QUICK_MS = 30_000;
/** A look at the channel's page costs no units. */
const SLOW_MS = 2 * MINUTE;
const QUICK_FOR_MS = 10 * MINUTE;

/** The waits between looks for a broadcast: short while there is a reason to expect one. */
export function createLookWaits(isLiveElsewhere: () => boolean) {
  let expectedSince = performance.now();
  let cut = new AbortController();
  const isQuick = () => performance.now() - expectedSince < QUICK_FOR_MS || isLiveElsewhere();

  return {
    async wait(signal: AbortSignal, ms?: number) {
      cut = new AbortController();
      const over = AbortSignal.any([signal, cut.signal]);
      if (ms !== undefined) return pause(ms, over);
      // Another platform may go live at any moment of a long wait.
      for (let waited = 0; waited < SLOW_MS && !over.aborted; waited += QUICK_MS) {
        await pause(QUICK_MS, over);
        if (isQuick()) return;
      }
    },
    expect() {
      // A short wait is short enough.
      if (!isQuick()) cut.abort();
      expectedSince = performance.now();
    },
  };
}
export type LookWaits = ReturnType<typeof createLookWaits>;
