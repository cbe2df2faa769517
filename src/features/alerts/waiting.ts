const MOST_WAITING = 8;

/** What costs a viewer nothing and may come by the hundred. A chat line has no type. */
const FREE = new Set(['', 'follow', 'like', 'join', 'share']);
/** In US dollars. Viewers on TikTok send roses of one cent by the hundred, too. */
const SMALL_CHANGE = 1;

/** Whether others may take its place. Nobody knows what a gift of 0 dollars is worth: it was paid for. */
export const isFree = (type: string, usd = 0) => FREE.has(type) || (usd > 0 && usd < SMALL_CHANGE);

interface Waiting {
  isFree: boolean;
}

/**
 * Those who wait once one more came; null when there is no room for it. Whoever paid goes ahead of all that is free, or a
 * tip of $100 would stand behind a minute of roses. Too many are lost, since nobody wants alerts of an hour ago: the last
 * free one gives way.
 */
export function joinWaiting<Item extends Waiting>(
  waiting: readonly Item[],
  item: Item,
  { most = MOST_WAITING, rivals = waiting }: { most?: number; rivals?: readonly Item[] } = {},
): Item[] | null {
  const isFull = rivals.length >= most;
  const last = isFull && !item.isFree ? rivals.findLast(({ isFree }) => isFree) : undefined;
  if (isFull && !last) return null;
  const next = [...waiting.filter(other => other !== last), item];
  return [...next.filter(({ isFree }) => !isFree), ...next.filter(({ isFree }) => isFree)];
}
