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
 * Those who wait once one more came; null when there is no room for it. Too many are lost, since nobody wants alerts of
 * an hour ago, but a free one gives way to one that somebody paid for.
 */
export function joinWaiting<Item extends Waiting>(
  waiting: readonly Item[],
  item: Item,
  { most = MOST_WAITING, rivals = waiting }: { most?: number; rivals?: readonly Item[] } = {},
): Item[] | null {
  if (rivals.length < most) return [...waiting, item];
  const last = item.isFree ? undefined : rivals.findLast(rival => rival.isFree);
  return last ? [...waiting.filter(other => other !== last), item] : null;
}
