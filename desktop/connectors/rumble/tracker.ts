import { createSeen } from '../../lib/seen.ts';
import { KINDS, type RumbleItems } from './answer.ts';

const SEEN_MAX = 2000;

interface Item {
  user: string;
  at: number;
  text?: string;
  amount?: number;
  count?: number;
  video?: string;
}

/** Rumble gives its items no ids. */
const keyOf = (kind: string, { at, user, text, amount, count, video }: Item) =>
  [kind, at, user, text || amount || count || '', video].join('|');

/**
 * Finds what is new in answers that each hold the whole recent past. What the first one shows was there before the
 * app looked, and is no news.
 */
export function createTracker() {
  const seen = createSeen(SEEN_MAX);
  /** What the last answer held is never forgotten, however long it was. */
  let last: ReadonlySet<string> = new Set();
  let primed = false;

  return {
    /** The new items of each kind, oldest first. */
    newItems(answer: RumbleItems) {
      const held = new Set<string>();
      const isNew = (same: string) => {
        // Two gifts of five subs by one viewer look alike.
        let key = same;
        for (let copy = 2; held.has(key); copy++) key = `${same}|${copy}`;
        held.add(key);
        return seen.add(key) && !last.has(key) && primed;
      };
      const news = KINDS.map(kind => {
        const items: Item[] = answer[kind].toSorted((a, b) => a.at - b.at);
        return [kind, items.filter(item => isNew(keyOf(kind, item)))];
      });
      last = held;
      primed = true;
      return Object.fromEntries(news) as RumbleItems;
    },
  };
}
