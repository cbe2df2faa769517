import type { Row } from '#shared/removal.ts';
import { asNumber } from '#shared/settings/rules.ts';
import { joinWaiting } from './waiting.ts';

const GAP_MS = 250;
const holdOf = asNumber(500, 600_000, 5000);

interface Item {
  source: string;
  isFree: boolean;
  holdMs: number;
  show: () => void;
  about?: Row;
}

interface EnqueueOptions {
  /** How long the slot is the alert's own; 5 seconds without a number. */
  durationMs?: unknown;
  source: string;
  /** Takes the place of everything by the same source, on screen or waiting. */
  replace?: boolean;
  /** Gives way to one that was paid for when too many wait. */
  isFree?: boolean;
  /** How many alerts of the source may wait. */
  max?: number;
  /** The event or the viewer: a moderator may take them away. */
  about?: Row;
}

/** Lets the players of one page take turns: one alert or scene at a time, in the order in which they came. */
export function createAlertQueue() {
  let waiting: Item[] = [];
  /** Whose turn it is; null while nobody plays. */
  let current: string | null = null;
  let slot: ReturnType<typeof setTimeout> | undefined;
  /** Once somebody waits for the end of the present turn, there is no next one. */
  const onFinished: (() => void)[] = [];

  function endSlot() {
    clearTimeout(slot);
    current = null;
  }

  function dispatch() {
    if (current !== null) return;
    for (const tell of onFinished) tell();
    const next = onFinished.length > 0 ? undefined : waiting.shift();
    if (!next) return;
    current = next.source;
    // Its time begins before it is shown: what is shown may close the queue.
    slot = setTimeout(() => {
      endSlot();
      dispatch();
    }, next.holdMs + GAP_MS);
    try {
      next.show();
    } catch (error) {
      console.warn(`[alerts] an alert of "${next.source}" could not be shown:`, error);
    }
  }

  function clearQueue(source?: string) {
    waiting = source === undefined ? [] : waiting.filter(item => item.source !== source);
  }

  return {
    /** How many wait; the one on screen doesn't count. */
    get size() {
      return waiting.length;
    },

    /** False when too many of the source wait already: `show` is then never called. */
    enqueue(
      show: () => void,
      { durationMs, source, replace, isFree = false, max, about }: EnqueueOptions,
    ): boolean {
      const item = { source, holdMs: holdOf(durationMs), show, isFree, about };
      if (replace) {
        clearQueue(source);
        if (current === source) endSlot();
        waiting.unshift(item);
      } else {
        const rivals = waiting.filter(other => other.source === source);
        const joined = joinWaiting(waiting, item, { most: max, rivals });
        if (!joined) return false;
        waiting = joined;
      }
      dispatch();
      return true;
    },

    /** Ends with the present turn. Whatever waits then stays there. */
    finish: () =>
      new Promise<void>(resolve => {
        onFinished.push(resolve);
        dispatch();
      }),
    /** What those of the source are about that wait. */
    waitingOf: (source: string) =>
      waiting.flatMap(item => (item.source === source && item.about ? [item.about] : [])),

    /** Drops what waits, of one source or of all. What is on screen stays. */
    clearQueue,
    /** Drops what waits and is about something that is gone, of one source or of all. */
    drop(isGone: (about: Row) => boolean, source?: string) {
      waiting = waiting.filter(item => {
        const isMeant = source === undefined || item.source === source;
        return !isMeant || !item.about || !isGone(item.about);
      });
    },

    stop() {
      endSlot();
      clearQueue();
    },
  };
}
export type AlertQueue = ReturnType<typeof createAlertQueue>;

let pageQueue: AlertQueue | null = null;

/** The queue of a page with several players. Whoever asks for it first owns it, and disposes of it. */
export const getAlertQueue = (): AlertQueue => {
  pageQueue ??= createAlertQueue();
  return pageQueue;
};

/** Null on a page with a single player, which then shows its alerts by its own rules. */
export const peekAlertQueue = () => pageQueue;

export function disposeAlertQueue() {
  pageQueue?.stop();
  pageQueue = null;
}
