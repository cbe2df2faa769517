import type { ViewerListRow, ViewerSearchRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { searchName } from '#shared/searchLetters.ts';
import { own, toNumber } from '#shared/settings/rules.ts';

const SEARCH_MIN = 2;

/**
 * The `limit` highest, equal ones in their order. Only who would get in is looked at closer: a hundred thousand viewers
 * pass by here while chat waits.
 */
function highest<T>(
  items: Iterable<T>,
  limit: number,
  worth: (item: T) => number,
  mayEnter: (item: T) => boolean,
) {
  const best: { item: T; value: number }[] = [];
  for (const item of items) {
    const value = worth(item);
    if (best.length === limit && value <= best[limit - 1]!.value) continue;
    if (!mayEnter(item)) continue;
    const behind = best.findLastIndex(other => other.value >= value);
    best.splice(behind + 1, 0, { item, value });
    best.length = Math.min(best.length, limit);
  }
  return best;
}

/** Those that are kept by channel too. */
const BY_CHANNEL = new Map<string, 'coinsByChannel' | 'giftsByChannel' | 'chatsByChannel'>([
  ['coinsTotal', 'coinsByChannel'],
  ['gifts', 'giftsByChannel'],
  ['chats', 'chatsByChannel'],
]);

interface Among {
  viewers: Iterable<ViewerStats>;
  isViewer: (viewer: ViewerStats) => boolean;
  /** Empty for all. */
  platform?: string;
  channel?: string;
  limit: number;
}

export function topBy(metric: string, { viewers, isViewer, platform, channel, limit }: Among) {
  const map = channel ? BY_CHANNEL.get(metric) : undefined;
  const worth = (viewer: ViewerStats) =>
    toNumber(map ? own(viewer[map], channel!) : own(viewer, metric)) || 0;
  return highest(
    viewers,
    limit,
    worth,
    viewer => worth(viewer) > 0 && (!platform || viewer.platform === platform) && isViewer(viewer),
  ).map(({ item, value }) => ({ ...item, _metric: value }));
}

const searchRow = ({ platform, user, userId, chats, gifts, coinsTotal, ...seen }: ViewerStats) => ({
  platform,
  user,
  userId,
  chats,
  gifts,
  coins: coinsTotal,
  firstSeen: seen.firstSeen,
  lastSeen: seen.lastSeen,
});

const SORTS = new Map<string, (viewer: ViewerStats) => number>([
  ['chats', ({ chats }) => chats],
  ['coins', ({ coinsTotal }) => coinsTotal],
]);

export function listViewers(
  sort: string,
  { viewers, isViewer, platform, channel, limit }: Among,
): ViewerListRow[] {
  const isThere = (viewer: ViewerStats) =>
    !channel ||
    viewer.chats > 0 ||
    [viewer.chatsByChannel, viewer.coinsByChannel].some(map => toNumber(own(map, channel)) > 0);
  return highest(
    viewers,
    limit,
    SORTS.get(sort) ?? (({ lastSeen }) => lastSeen),
    viewer => (!platform || viewer.platform === platform) && isThere(viewer) && isViewer(viewer),
  ).map(({ item }) => ({ ...searchRow(item), likes: item.likes, joins: item.joins }));
}

/** By the beginning of a name, also of an old one, or of an id. The newest visitors come first. */
export function searchUsers(
  query: string,
  { viewers, isViewer, platform, limit }: Omit<Among, 'channel'>,
): ViewerSearchRow[] {
  const start = searchName(query.trim());
  if (start.length < SEARCH_MIN) return [];
  const found: ViewerStats[] = [];
  for (const viewer of viewers) {
    if (platform && viewer.platform !== platform) continue;
    const names = [viewer.user, viewer.userId, ...viewer.nameAliases];
    if (names.some(name => searchName(name).startsWith(start)) && isViewer(viewer)) found.push(viewer);
    if (found.length === 3 * limit) break;
  }
  return found
    .sort((a, b) => b.lastSeen - a.lastSeen || b.chats - a.chats)
    .slice(0, limit)
    .map(searchRow);
}
