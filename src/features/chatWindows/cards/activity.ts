/*
 * Thins out small viewer events so that the window can show them calmly. createActivitySlot hands
 * draw one activity at a time and queues others, moved along by timers that it chains itself.
 * createLikeTally adds up likes until a viewer has enough for a card. Both keep their state in a
 * closure, so each call makes an independent one.
 */
import type { PlatformEvent } from '#shared/records.ts';
import { toNumber } from '#shared/settings/rules.ts';

/** One viewer who joined, followed or liked. */
export interface Activity {
  id: number;
  event: PlatformEvent;
  isLeaving: boolean;
}

const SHOWN_MS = 2800;
export const LEAVE_MS = 320;
const MOST_WAITING = 30;

const lower = (name: unknown) => String(name ?? '').toLowerCase();
const isSame = (one: PlatformEvent | undefined, other: PlatformEvent) =>
  one !== undefined && lower(one.user) === lower(other.user) && one.type === other.type;

/** Shows one at a time, each for a moment. */
export function createActivitySlot(draw: (activity: Activity | null) => void) {
  let shown: Activity | null = null;
  const waiting: PlatformEvent[] = [];
  let lastId = 0;

  function set(next: Activity | null) {
    shown = next;
    draw(next);
  }
  function show(event: PlatformEvent) {
    set({ id: ++lastId, event, isLeaving: false });
    setTimeout(end, SHOWN_MS);
  }
  function end() {
    // If someone waits, the next card takes over directly; only a card with nobody behind it plays
    // its exit.
    const next = waiting.shift();
    if (next) return show(next);
    set({ ...shown!, isLeaving: true });
    setTimeout(() => {
      set(null);
      // While a card leaves, shown is still set, so an event from those 320 ms went into the queue
      // and would be stuck there without this look.
      const late = waiting.shift();
      if (late) show(late);
    }, LEAVE_MS);
  }

  return function add(event: PlatformEvent) {
    if (!shown) return show(event);
    if (isSame(shown.event, event) || isSame(waiting.at(-1), event)) return;
    waiting.push(event);
    if (waiting.length > MOST_WAITING) waiting.shift();
  };
}

const LIKES_FOR_A_CARD = 15;
const MOST_LIKERS = 500;

/** Likes come many a second: true for every fifteenth of a viewer. */
export function createLikeTally() {
  const likes = new Map<string, number>();
  return ({ user, value }: PlatformEvent) => {
    const name = lower(user);
    const count = (likes.get(name) ?? 0) + Math.max(1, toNumber(value) || 1);
    if (count >= LIKES_FOR_A_CARD) {
      // Starts again from nothing: 14 and then 5 gives true, and the 4 beyond 15 aren't carried
      // over.
      likes.delete(name);
      return true;
    }
    likes.set(name, count);
    // A Map keeps the order in which names were added, and a new count doesn't move a name, so the
    // one held longest goes.
    if (likes.size > MOST_LIKERS) likes.delete(likes.keys().next().value!);
    return false;
  };
}
