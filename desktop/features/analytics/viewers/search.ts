import type { ViewerListRow, ViewerSearchRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { searchName } from '#shared/searchLetters.ts';
import { own, toNumber } from '#shared/settings/rules.ts';
import { worthOf } from './whatRowAdds.ts';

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

const searchRow = (viewer: ViewerStats): ViewerSearchRow => ({
  platform: viewer.platform,
  user: viewer.user,
  userId: viewer.userId,
  chats: viewer.chats,
  gifts: viewer.gifts,
  coins: viewer.coinsTotal,
  bits: viewer.bitsTotal,
  subs: viewer.subs + viewer.giftSubsTotal,
  tips: viewer.tipsTotal,
  superchats: viewer.superchatsTotal,
  firstSeen: viewer.firstSeen,
  lastSeen: viewer.lastSeen,
});

interface Sort {
  by: (viewer: ViewerStats) => number;
  /** Whoever has done nothing of it isn't listed. */
  has: (viewer: ViewerStats) => boolean;
}
const NEWEST: Sort = { by: ({ lastSeen }) => lastSeen, has: () => true };
const SORTS = new Map<string, Sort>([
  ['chats', { by: ({ chats }) => chats, has: ({ chats }) => chats > 0 }],
  // All that is given has counted since, also what has no known price.
  ['coins', { by: worthOf, has: viewer => worthOf(viewer) + viewer.giftSubs > 0 }],
]);

export function listViewers(
  sort: string,
  { viewers, isViewer, platform, channel, limit }: Among,
): ViewerListRow[] {
  // Only TikTok and Instagram name the channel of what they tell.
  const isThere = (viewer: ViewerStats) =>
    !channel ||
    viewer.chats + viewer.subs + viewer.giftSubs + viewer.cheers + viewer.tips + viewer.superchatsTotal > 0 ||
    [viewer.chatsByChannel, viewer.coinsByChannel].some(map => toNumber(own(map, channel)) > 0);
  const { by, has } = SORTS.get(sort) ?? NEWEST;
  return highest(
    viewers,
    limit,
    by,
    viewer =>
      (!platform || viewer.platform === platform) && has(viewer) && isThere(viewer) && isViewer(viewer),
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
