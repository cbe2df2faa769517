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
 * app looked, and is no news, unless `before` tells what it held when the app was closed.
 */
export function createTracker(before: readonly string[] | null = null) {
  const seen = createSeen(SEEN_MAX);
  for (const key of before ?? []) seen.add(key);
  /** What the last answer held is never forgotten, however long it was. */
  let last: ReadonlySet<string> = new Set(before);
  let primed = before !== null;

  return {
    /** The new items of each kind, oldest first. */
    newItems(answer: RumbleItems) {
      const held = new Set<string>();
      const isNew = (kind: string, item: Item) => {
        const first = keyOf(kind, item);
        let key = first;
        // Rumble may tell no time of them: two gifts of five subs by one viewer look alike.
        const isAlike = kind === 'giftedSubs' && !item.at;
        for (let copy = 2; isAlike && held.has(key); copy++) key = `${first}|${copy}`;
        const isKnown = last.has(key) || held.has(key);
        held.add(key);
        return seen.add(key) && !isKnown && primed;
      };
      const news = KINDS.map(kind => {
        const items: Item[] = answer[kind].toSorted((a, b) => a.at - b.at);
        return [kind, items.filter(item => isNew(kind, item))];
      });
      last = held;
      primed = true;
      return Object.fromEntries(news) as RumbleItems;
    },
    heard: () => [...new Set([...seen.all(), ...last])],
  };
}
export type Tracker = ReturnType<typeof createTracker>;
