/*
 * Keeps the record of how published posts did and condenses it into a heatmap by the hour of the
 * week. withRecord adds a post and returns a new list, isRecord sorts out saved entries that can't
 * be used, and heatmapOf averages the posts of one platform with recent ones weighing more.
 * Nothing here changes the list it is given.
 */
import type { SchedulerPlatform } from '#shared/contract/videoScheduler.ts';
import { clamp, isObject } from '#shared/settings/rules.ts';

/** How one published post did. */
export interface PerformanceRecord {
  platform: SchedulerPlatform;
  /** On this PC's clock; 0 is Sunday. */
  dayOfWeek: number;
  hour: number;
  /** A multiple of the channel's average. */
  velocityScore: number;
  postedAt: string;
}

/** The posts of one platform by the hour of the week. What is old counts less. */
export interface Heatmap {
  slots: Map<number, { avg: number; n: number }>;
  totalPosts: number;
}

const MOST_RECORDS = 500;
const DAY_MS = 86_400_000;
const FADES_IN_DAYS = 90;

/**
 * One number from 0 to 167 for each hour of the week: Thursday at 20:00 is 4 * 24 + 20 = 116.
 */
export const slotKey = (day: number, hour: number) => day * 24 + hour;

export const isRecord = (saved: unknown): saved is PerformanceRecord => {
  if (!isObject(saved)) return false;
  const { dayOfWeek, hour, velocityScore, postedAt } = saved as unknown as PerformanceRecord;
  const isWithin = (value: unknown, below: number) =>
    Number.isInteger(value) && Number(value) >= 0 && Number(value) < below;
  return (
    isWithin(dayOfWeek, 7) &&
    isWithin(hour, 24) &&
    Number.isFinite(velocityScore) &&
    !Number.isNaN(Date.parse(postedAt))
  );
};

/** The oldest of a platform go when it has too many. */
export function withRecord(
  records: readonly PerformanceRecord[],
  platform: SchedulerPlatform,
  postedAt: Date,
  velocityScore: number,
): PerformanceRecord[] {
  const record = {
    platform,
    dayOfWeek: postedAt.getDay(),
    hour: postedAt.getHours(),
    velocityScore: clamp(velocityScore, 0, 10),
    postedAt: postedAt.toISOString(),
  };
  const own = [...records.filter(one => one.platform === platform), record];
  if (own.length <= MOST_RECORDS) return [...records, record];
  // The limit holds for each platform by itself. The new record is last in own, so slice drops
  // from the front, which is the oldest end as long as posts are added in order.
  return [...records.filter(one => one.platform !== platform), ...own.slice(-MOST_RECORDS)];
}

export function heatmapOf(
  records: readonly PerformanceRecord[],
  platform: string,
  now = Date.now(),
): Heatmap {
  const own = records.filter(one => one.platform === platform);
  const sums = new Map<number, { weighted: number; n: number }>();
  for (const { dayOfWeek, hour, velocityScore, postedAt } of own) {
    // A post from now weighs 1, one from 90 days ago about 0.37. With velocities 2 and 1 the
    // average is (2 + 0.37) / 1.37, about 1.73. So n is a sum of weights, not a number of posts;
    // totalPosts is the plain count.
    const weight = Math.exp(-(now - Date.parse(postedAt)) / DAY_MS / FADES_IN_DAYS);
    const key = slotKey(dayOfWeek, hour);
    const { weighted = 0, n = 0 } = sums.get(key) ?? {};
    sums.set(key, { weighted: weighted + weight * velocityScore, n: n + weight });
  }
  const slots = [...sums].map(([key, { weighted, n }]) => [key, { avg: weighted / n, n }] as const);
  return { slots: new Map(slots), totalPosts: own.length };
}
