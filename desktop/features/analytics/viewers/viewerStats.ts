/*
 * Keeps the totals of one viewer in a flat, mutable object. A record starts empty or is restored
 * from saved JSON, then grows by one logged row at a time, and two records of the same person can
 * be folded into one. What a row is worth is left to countRow; here its result goes into lifetime
 * totals, totals by channel, times and names. In times 0 means unknown, and taking the earliest
 * and latest lets rows arrive in any order.
 */
import type { MetricsEventRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { isObject, itemsOf, membersOf, toNumber, toText } from '#shared/settings/rules.ts';
import { type Counts, countRow, noCounts } from './whatRowAdds.ts';

const ALIASES_MAX = 16;

/**
 * A missing or unreadable number becomes 0, for a single NaN would spoil all later sums.
 */
const number = (value: unknown) => toNumber(value) || 0;

const NO_COUNTS = {
  chats: 0,
  textChars: 0,
  likes: 0,
  likesTotal: 0,
  gifts: 0,
  coinsTotal: 0,
  tips: 0,
  tipsTotal: 0,
  cheers: 0,
  bitsTotal: 0,
  raids: 0,
  raidViewersTotal: 0,
  subs: 0,
  subMonthsTotal: 0,
  giftSubs: 0,
  giftSubsTotal: 0,
  superchatsTotal: 0,
  follows: 0,
  rewards: 0,
  shares: 0,
  joins: 0,
};
type Counter = keyof typeof NO_COUNTS;
const COUNTERS = Object.keys(NO_COUNTS) as Counter[];
/** All but four, whose names are others there. */
const AS_COUNTED = COUNTERS.filter((name): name is Counter & keyof Counts => name in noCounts());
/**
 * All of these are read alike, but only COUNTERS may be added up when two records merge: the four
 * times need the earliest or the latest.
 */
const NUMBERS = ['firstSeen', 'lastSeen', 'firstChat', 'lastChat', ...COUNTERS] as const;
const CHANNEL_MAPS = ['coinsByChannel', 'giftsByChannel', 'chatsByChannel'] as const;

/** Written out: there may be a hundred thousand of them, and objects that grow take three times the room. */
export const mkUser = (platform: string, user: string, userId: string): ViewerStats => ({
  platform,
  user,
  userId,
  firstSeen: 0,
  lastSeen: 0,
  firstChat: 0,
  lastChat: 0,
  ...NO_COUNTS,
  coinsByChannel: {},
  giftsByChannel: {},
  chatsByChannel: {},
  nameAliases: [],
});

/** A saved viewer; older versions kept fewer numbers. */
export function readViewerStats(saved: unknown): ViewerStats | null {
  if (!isObject(saved)) return null;
  const viewer = mkUser(toText(saved.platform), toText(saved.user), toText(saved.userId));
  for (const name of NUMBERS) viewer[name] = number(saved[name]);
  // Totals without chat times borrow the times seen, the nearest thing known. Who has 0 chats
  // keeps 0 there, which says that they never wrote.
  if (viewer.chats > 0) {
    viewer.firstChat ||= viewer.firstSeen;
    viewer.lastChat ||= viewer.lastSeen;
  }
  for (const name of CHANNEL_MAPS) {
    for (const [channel, count] of Object.entries(membersOf(saved[name]))) {
      add(viewer[name], channel, number(count));
    }
  }
  viewer.nameAliases = itemsOf(saved.nameAliases).map(toText);
  return viewer;
}

const add = (map: Record<string, number>, channel: string, count: number) => {
  // Rows without a channel are left out here, so a map may add up to less than the viewer's total.
  if (channel && count) map[channel] = (map[channel] ?? 0) + count;
};

function keepName(viewer: ViewerStats, name: string) {
  if (!name || viewer.nameAliases.includes(name)) return;
  viewer.nameAliases.push(name);
  // A name that comes again keeps its place, so the 17th pushes out the one added first, even if
  // it was used lately.
  if (viewer.nameAliases.length > ALIASES_MAX) viewer.nameAliases.shift();
}

/** 0 is no time. */
const earlier = (one: number, other: number) => (one && other ? Math.min(one, other) : one || other);

/** Before all that the app knows. */
const LONG_AGO = 1;
/** When somebody wrote for the first time whose first row this is. */
export const firstChatOf = ({ at, known }: MetricsEventRow) => (known ? LONG_AGO : at);

/** Rows may come in any order: after a crash the log's last ones are counted beside new ones. */
export function applyToViewer(viewer: ViewerStats, row: MetricsEventRow, channel: string) {
  const { at, u, id } = row;
  // Must come before lastSeen moves. A row from 50 counted after one from 100 then leaves the
  // newer name alone.
  if (u && at >= viewer.lastSeen) viewer.user = u;
  viewer.firstSeen = earlier(viewer.firstSeen, at);
  viewer.lastSeen = Math.max(viewer.lastSeen, at);
  viewer.userId ||= toText(id);
  keepName(viewer, u.toLowerCase());
  const added = noCounts();
  countRow(added, row);
  for (const counter of AS_COUNTED) viewer[counter] += added[counter];
  viewer.coinsTotal += added.coins;
  viewer.tipsTotal += added.tipsValue;
  viewer.bitsTotal += added.bits;
  viewer.superchatsTotal += added.superchatsValue;
  // Joins and gifts move the times seen, but not those of writing.
  if (added.chats > 0) {
    viewer.firstChat = earlier(viewer.firstChat, firstChatOf(row));
    viewer.lastChat = Math.max(viewer.lastChat, at);
  }
  add(viewer.chatsByChannel, channel, added.chats);
  add(viewer.giftsByChannel, channel, added.gifts);
  add(viewer.coinsByChannel, channel, added.coins);
}

/** Both were the same person. */
export function sumIntoUser(into: ViewerStats, from: ViewerStats) {
  for (const counter of COUNTERS) into[counter] += from[counter];
  for (const map of CHANNEL_MAPS) {
    for (const [channel, count] of Object.entries(from[map])) add(into[map], channel, count);
  }
  // Compared before lastSeen is raised below: afterwards the other one could never be later, and
  // its newer name would be lost.
  if (!into.user || from.lastSeen > into.lastSeen) into.user = from.user;
  for (const first of ['firstSeen', 'firstChat'] as const) into[first] = earlier(into[first], from[first]);
  for (const last of ['lastSeen', 'lastChat'] as const) into[last] = Math.max(into[last], from[last]);
  // The name just chosen goes last: if the aliases before it have pushed it out, it comes in
  // again.
  for (const name of [...from.nameAliases, from.user.toLowerCase(), into.user.toLowerCase()])
    keepName(into, name);
}
