/*
 * Asks Instagram and YouTube when a streamer's audience is there, and brings the answers into the
 * form of a week, seven days from Sunday by 24 hours. Both requests go through ask, which turns a
 * refusal into an error. Instagram's answer becomes a grid directly; YouTube's is first summed by
 * weekday in youtubeDays and then spread over the hours by gridOfDays.
 */
import { itemsOf, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { ServiceAddresses } from '../../../connectors/serviceAddresses.ts';
import { askOutside } from '../../../lib/outside.ts';
import { type Grid, USUAL } from './priors.ts';

const TIMEOUT_MS = 10_000;
const DAY_MS = 86_400_000;

export interface DayScore {
  views: number;
  watchTime: number;
  avgViewPct: number;
}

async function ask(address: string, query: Record<string, string>, token?: string) {
  const { body } = await askOutside(`${address}?${new URLSearchParams(query)}`, {
    timeoutMs: TIMEOUT_MS,
    ...(token && { headers: { Authorization: `Bearer ${token}` } }),
  });
  if (body === null) throw new Error('the answer was no JSON');
  const error = own(body, 'error');
  // The error may be an object with a message or a bare text; the message goes first.
  if (error) throw new Error(toText(own(error, 'message')) || toText(error));
  return body;
}

/**
 * The inner arrays are made one by one, because a single shared array would make all weekdays
 * change together.
 */
const emptyGrid = () => Array.from({ length: 7 }, () => Array<number>(24).fill(0));

/** How many of the streamer's followers are online at each hour of the week, from 0 to 100. */
export async function instagramAudience(
  { instagramGraph }: Pick<ServiceAddresses, 'instagramGraph'>,
  token: string,
  userId: string,
): Promise<Grid> {
  const body = await ask(`${instagramGraph}/v19.0/${encodeURIComponent(userId)}/insights`, {
    metric: 'online_followers',
    period: 'lifetime',
    access_token: token,
  });
  const grid = emptyGrid();
  const [metric] = itemsOf(own(body, 'data'));
  for (const entry of itemsOf(own(metric, 'values'))) {
    // An unreadable end_time gives NaN as the day and so no row; the check for hours below then
    // skips its counts.
    const hours = grid[new Date(toText(own(entry, 'end_time'))).getDay()];
    for (const [hour, count] of Object.entries(own(entry, 'value') ?? {})) {
      if (hours && Number(hour) in hours) hours[Number(hour)]! += toNumber(count) || 0;
    }
  }
  // The strongest hour becomes 100 and the others follow: 50 followers against a peak of 200 give
  // 25. A grid of zeros is returned as it is, since dividing by 0 would fill it with NaN.
  const most = Math.max(...grid.flat());
  return most > 0 ? grid.map(hours => hours.map(count => Math.round((count / most) * 100))) : grid;
}

const dateOf = (at: number) => new Date(at).toISOString().slice(0, 10);

/** How the channel's videos were watched on each weekday, 0 being Sunday. YouTube knows days, not weekdays. */
export async function youtubeDays(
  { youtubeAnalytics }: Pick<ServiceAddresses, 'youtubeAnalytics'>,
  token: string,
  { startDate, endDate }: { startDate?: string; endDate?: string } = {},
): Promise<Record<number, DayScore>> {
  const body = await ask(
    `${youtubeAnalytics}/reports`,
    {
      ids: 'channel==MINE',
      metrics: 'views,estimatedMinutesWatched,averageViewPercentage',
      dimensions: 'day',
      startDate: startDate || dateOf(Date.now() - 90 * DAY_MS),
      endDate: endDate || dateOf(Date.now()),
    },
    token,
  );
  const sums: Record<number, DayScore & { watched: number }> = {};
  for (const row of itemsOf(own(body, 'rows'))) {
    const [date, views = 0, watchTime = 0, percent = 0] = itemsOf(row);
    // Read and asked in UTC, so the weekday doesn't shift with this PC's time zone.
    const day = new Date(`${date}T00:00:00Z`).getUTCDay();
    if (Number.isNaN(day)) continue;
    const sum = sums[day] ?? { views: 0, watchTime: 0, avgViewPct: 0, watched: 0 };
    sums[day] = sum;
    sum.views += toNumber(views) || 0;
    sum.watchTime += toNumber(watchTime) || 0;
    // Weights the percentage by views, so that a quiet day counts little: 100 views at 50 and 300
    // at 30 sum to 14,000, and over 400 views that is 35, not 40.
    sum.watched += (toNumber(views) || 0) * (toNumber(percent) || 0);
  }
  return Object.fromEntries(
    Object.entries(sums).map(([day, { views, watchTime, watched }]) => [
      day,
      { views, watchTime, avgViewPct: views > 0 ? watched / views : 0 },
    ]),
  );
}

/** Whole days, since YouTube tells no hours. */
export function gridOfDays(days: Record<number, DayScore>): Grid {
  // At least 1, so days without views don't lead to a division by 0.
  const most = Math.max(1, ...Object.values(days).map(({ views }) => views));
  return emptyGrid().map((hours, day) => {
    const known = days[day];
    return hours.fill(known ? Math.round((known.views / most) * 100) : USUAL);
  });
}
