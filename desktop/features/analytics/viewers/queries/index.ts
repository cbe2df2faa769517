/*
 * Answers each question about a span of rows with a single pass over them. Every call makes new
 * counters, since they keep their totals, hands their `visit` functions to `visitRows`, and asks
 * for results only after that has ended; earlier they would be incomplete.
 */
import type { Bucket } from './buckets.ts';
import { countHours, countPeople, countPlatforms, countTime, countWeek } from './counters.ts';
import { type RowFilter, visitRows } from './visitRows.ts';

export type { Bucket } from './buckets.ts';
export type { RowFilter } from './visitRows.ts';

export async function timeseries(filter: RowFilter, bucket: Bucket, platform: string | null) {
  const time = countTime({ from: filter.from, to: filter.to, bucket, platform });
  await visitRows(filter, [time.visit]);
  return time.result();
}

export async function platformBreakdown(filter: RowFilter) {
  const platforms = countPlatforms();
  await visitRows(filter, [platforms.visit]);
  return platforms.result();
}

export async function streamHeatmap(filter: RowFilter, minEvents: number) {
  const hours = countHours(minEvents);
  await visitRows(filter, [hours.visit]);
  return hours.result();
}

/** All of the overview's window in one pass. */
export async function overview(filter: RowFilter, supporters: number, timeZone: string) {
  const { from, to } = filter;
  // Here `activeUsers` is 0 on each day, because counting people by the day would take as long as
  // the rest.
  const [platforms, days] = [countPlatforms(), countTime({ from, to, bucket: 'day', countUsers: false })];
  const [week, people] = [countWeek(timeZone), countPeople(supporters)];
  await visitRows(filter, [platforms.visit, days.visit, week.visit, people.visit]);
  return {
    platforms: platforms.result(),
    daily: days.result(),
    heatmap: week.result(),
    people: people.result(),
  };
}

/**
 * Likes and joins come in without anybody writing or giving, so they are left out; any other type
 * counts, even a missing one.
 */
const isChatOrAlert = (type: string | undefined) => type !== 'like' && type !== 'join';

/** What the insights are drawn from. */
export async function insightNumbers(filter: RowFilter, timeZone: string) {
  const { from, to } = filter;
  // Unlike in `overview`, people are counted for each day too.
  const [platforms, days] = [countPlatforms(), countTime({ from, to, bucket: 'day' })];
  const week = countWeek(timeZone, isChatOrAlert);
  await visitRows(filter, [platforms.visit, days.visit, week.visit]);
  return { platforms: platforms.result(), daily: days.result(), heatmap: week.result() };
}
export type InsightNumbers = Awaited<ReturnType<typeof insightNumbers>>;
