/*
 * Boils rows down to the tables of the analytics pages. Each function here keeps its tallies in a
 * closure: `visit` takes one row at a time, and `result` shapes the tallies once the rows are
 * through. Several counters mark the `who` they are handed, so that a person is counted once
 * without a lookup by key. Two counters that set the same mark on the same `who` would hide people
 * from each other.
 */
import type {
  EventCounts,
  Heatmap,
  MetricsEventRow,
  PlatformBreakdownRow,
  SupporterRow,
  TimeseriesRow,
} from '#shared/contract/viewerMetrics.ts';
import { addMoney } from '#shared/events.ts';
import type { MoneyAmount } from '#shared/records.ts';
import { toText } from '#shared/settings/rules.ts';
import { entryOf } from '../../../../lib/maps.ts';
import { paidIn } from '../rowEvent.ts';
import { type Counts, countRow, noCounts, pickCounts } from '../whatRowAdds.ts';
import { type Bucket, bucketStart, fillGaps, HOUR_MS } from './buckets.ts';
import type { Somebody, Visit } from './visitRows.ts';

/** Each watches rows go by, and answers what they came to. */
interface Counter<T> {
  visit: Visit;
  result: () => T;
}

const KEPT = [
  ...(['chats', 'likes', 'gifts', 'coins', 'bits', 'subs', 'tips', 'tipsValue'] as const),
  ...(['superchatsValue', 'follows', 'rewards', 'raids', 'shares', 'joins', 'profit'] as const),
];
/**
 * Gift subs are taken from `giftSubsTotal` and leave under a shorter name; the other counts keep
 * theirs.
 */
const eventCounts = (counts: Counts): EventCounts => ({
  ...pickCounts(counts, KEPT),
  giftSubs: counts.giftSubsTotal,
});

export function countPlatforms(): Counter<PlatformBreakdownRow[]> {
  const open = (platform: string) => ({
    platform,
    events: 0,
    uniqueUsers: 0,
    chatters: 0,
    counts: noCounts(),
  });
  const platforms = new Map<string, ReturnType<typeof open>>();
  return {
    visit(row, who) {
      const platform = entryOf(platforms, row.p, () => open(row.p));
      platform.events++;
      countRow(platform.counts, row);
      // Rows of nobody still add to the events and counts above, only not to the people below.
      if (who.isNobody) return;
      // Their key names the platform too.
      if (!who.isCounted) platform.uniqueUsers++;
      who.isCounted = true;
      if (row.t !== 'chat') return;
      // The streamer's own accounts and bots are among `uniqueUsers` but never among `chatters`.
      if (!who.isChatter && !who.isOwnOrBot) platform.chatters++;
      who.isChatter = true;
    },
    result: () =>
      [...platforms.values()]
        .map(({ counts, ...platform }) => ({ ...platform, ...eventCounts(counts) }))
        .sort((a, b) => b.profit - a.profit || b.events - a.events),
  };
}

/**
 * With `from` at 0 the series begins at the earliest bucket that has rows. The bucket in which
 * `to` lies is part of it.
 */
interface Series {
  from: number;
  to: number;
  bucket: Bucket;
  /** Null for all. */
  platform?: string | null;
  /** How many were there in each, which takes as long as all the rest. */
  countUsers?: boolean;
}

export function countTime({
  platform = null,
  countUsers = true,
  ...series
}: Series): Counter<TimeseriesRow[]> {
  const empty = (ts: number) => ({ ts, counts: noCounts(), users: new Set<Somebody>() });
  const buckets = new Map<number, ReturnType<typeof empty>>();
  // Rows mostly follow each other.
  let bucket = empty(Number.NaN);
  return {
    visit(row, who) {
      if (platform && row.p !== platform) return;
      const ts = bucketStart(row.at, series.bucket);
      // NaN equals nothing, so the first row always opens a real bucket and the starting one never
      // gets into the map. After that, the map is asked only when the bucket changes.
      if (ts !== bucket.ts) bucket = entryOf(buckets, ts, () => empty(ts));
      countRow(bucket.counts, row);
      // The mark only spares the set repeated work. If somebody's rows go from bucket A to B and
      // back to A, they are added to A twice, and the set still holds them once. Without
      // `countUsers` the sets stay empty and `activeUsers` is 0.
      if (!countUsers || who.bucket === ts) return;
      if (!who.isNobody) bucket.users.add(who);
      who.bucket = ts;
    },
    result: () =>
      fillGaps([...buckets.values()], series, empty).map(({ ts, counts, users }) => ({
        ts,
        ...eventCounts(counts),
        activeUsers: users.size,
      })),
  };
}

/**
 * Seven days from Sunday on, with 24 hours each. The callback makes a separate array for each day;
 * one shared array would count every day into all seven.
 */
const grid = (): Heatmap => Array.from({ length: 7 }, () => Array(24).fill(0));

const PART_MS = HOUR_MS / 4;
const DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

/** Tells the weekday and the hour. */
function clockIn(timeZone: string) {
  // The locale is fixed because `DAYS` holds its English short names, and `h23` makes midnight 00
  // instead of 24, which would be outside the grid.
  const clock = new Intl.DateTimeFormat('en-US', {
    timeZone,
    weekday: 'short',
    hour: '2-digit',
    hourCycle: 'h23',
  });
  return (at: number): [day: number, hour: number] => {
    const text = clock.format(at);
    return [DAYS.indexOf(text.slice(0, 3)), Number(text.slice(-2))];
  };
}

const isChat = (type: string | undefined): boolean => type === 'chat';

/** How much happened in each hour of the week, by the clocks of a time zone. `counts`: the types that matter. */
export function countWeek(timeZone: string, counts = isChat): Counter<Heatmap> {
  /** Some zones are a half or three quarters of an hour off the others. */
  const parts = new Map<number, number>();
  return {
    visit({ at, t }) {
      if (!counts(t)) return;
      // At 10:20 UTC the part is 10:15, which is 16:00 in a zone 5:45 ahead, so the row goes to
      // hour 16. A part of a whole hour would begin at 15:45 there and put it into hour 15.
      const part = at - (at % PART_MS);
      parts.set(part, (parts.get(part) ?? 0) + 1);
    },
    result() {
      const heatmap = grid();
      // Time zones are slow to work out, so the clock is asked once for each part and not for each
      // row. A zone that `Intl` does not know throws here, not when the counter is made.
      const clock = clockIn(timeZone);
      for (const [part, count] of parts) {
        const [day, hour] = clock(part);
        heatmap[day]![hour]! += count;
      }
      return heatmap;
    },
  };
}

/** All that happened by the hour of the week in UTC, and how often an hour had so much. */
export function countHours(minEvents: number) {
  const hours = new Map<number, number>();
  const visit: Visit = ({ at }) => {
    const hour = bucketStart(at, 'hour');
    hours.set(hour, (hours.get(hour) ?? 0) + 1);
  };
  return {
    visit,
    result() {
      const heatmap = grid();
      const sessions = grid();
      for (const [hour, events] of hours) {
        // Days in UTC have 24 hours without exception, so the remainder is the hour of the day.
        const [day, clock] = [new Date(hour).getUTCDay(), (hour / HOUR_MS) % 24];
        heatmap[day]![clock]! += events;
        // With `minEvents` at 10, two Mondays that had 12 and 3 events at the same hour add 15 to
        // the heatmap but 1 to the sessions.
        if (events >= minEvents) sessions[day]![clock]!++;
      }
      return { heatmap, sessions };
    },
  };
}

const NOTHING = {
  value: 0,
  coins: 0,
  bits: 0,
  subs: 0,
  tips: 0,
  superchats: 0,
  tipped: null,
  superchatted: null,
  userId: null,
};

function addGift(giver: SupporterRow, given: Counts, row: MetricsEventRow) {
  giver.value += given.profit;
  giver.coins += given.coins;
  giver.bits += given.bits;
  giver.subs += given.subs + given.giftSubsTotal;
  const money = given.tips + given.superchats > 0 ? paidIn(row) : null;
  const withMoney = (before: number, sum: MoneyAmount | null) =>
    before > 0 ? sum && money && addMoney(sum, money) : money;
  // Both sums must come before the totals below are raised, since a total of 0 tells that this
  // payment is the first. Raised earlier, a first tip worth 5 would look like a later one, find no
  // sum to add to, and leave null. Null also stays when one payment's money is unknown, rather
  // than a sum that lacks it.
  if (given.tips > 0) giver.tipped = withMoney(giver.tips, giver.tipped);
  if (given.superchats > 0) giver.superchatted = withMoney(giver.superchats, giver.superchatted);
  giver.tips += given.tipsValue;
  giver.superchats += given.superchatsValue;
}

/** Who wrote and who gave. */
export function countPeople(limit: number): Counter<{ chatters: string[]; supporters: SupporterRow[] }> {
  const chatters: string[] = [];
  const givers = new Map<string, SupporterRow>();
  return {
    visit(row, who) {
      if (who.isNobody || who.isOwnOrBot) return;
      if (row.t === 'chat') {
        // A mark apart from `isChatter`, which the platform counter may already have set for this
        // very row.
        if (!who.hasWritten) chatters.push(row.k);
        who.hasWritten = true;
        return;
      }
      // Counted on its own first, to see whether this single row brought any profit.
      const given = noCounts();
      countRow(given, row);
      if (given.profit <= 0) return;
      const { k: key, p: platform, u } = row;
      const giver = entryOf(givers, key, () => ({ key, platform, user: u, ...NOTHING }));
      giver.user = u || giver.user;
      // The first id stays, while the name above follows the latest row that has one. An empty id
      // becomes null, so that a later row can still fill it.
      giver.userId ??= toText(row.id) || null;
      addGift(giver, given, row);
    },
    // Sorted and cut by the exact values; only then is `value` rounded to two decimals, so 0.1 +
    // 0.2 shows as 0.3.
    result: () => ({
      chatters,
      supporters: [...givers.values()]
        .sort((a, b) => b.value - a.value)
        .slice(0, limit)
        .map(giver => ({ ...giver, value: Math.round(giver.value * 100) / 100 })),
    }),
  };
}
