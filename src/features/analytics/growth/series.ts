import type { TwitchNumbers } from '#shared/contract/platformNumbers.ts';
import { formatDate, t } from '../../../i18n/index.ts';
import type { PlatformNumbers } from '../data.ts';
import { DAY, shortDate } from '../formats.ts';
import type { Stream } from '../stream.ts';
import type { GrowthMetric } from './metrics.ts';
import { type Bucket, isWithin, type Span } from './ranges.ts';

export interface GrowthRow {
  ts: number;
  value: number;
  title: string;
  /** When that was. */
  date: string;
}
export type Missing = { missing: 'twitch' | 'youtube' } | { failed: string };

const timeOf = (text: string | null) => (text ? Date.parse(text) : 0);

/** What a platform never told is no 0. */
const known = (ts: number, value: number | null, title: string): GrowthRow[] =>
  value === null ? [] : [{ ts, value, title, date: shortDate(ts) }];

/** Twitch names the days on which somebody followed. On all others since the first one nobody did. */
function followerRows(history: TwitchNumbers['followerHistory'], { from, to }: Span): GrowthRow[] {
  // They are those of the PC, whose midnight may be another hour where this page is read.
  const days = history.map(({ ts, newFollowers }) => [bucketAt(ts + DAY / 2, 'day'), newFollowers] as const);
  const followers = new Map(days);
  const rows: GrowthRow[] = [];
  for (let ts = days[0]?.[0] ?? Number.POSITIVE_INFINITY; ts <= to; ts = bucketAt(ts, 'day', 1)) {
    const date = shortDate(ts);
    if (ts >= from) rows.push({ ts, value: followers.get(ts) ?? 0, title: date, date });
  }
  return rows;
}

function twitchRows(metric: GrowthMetric, { twitch }: PlatformNumbers, span: Span): GrowthRow[] | Missing {
  if ('error' in twitch) return { failed: twitch.error };
  if (!twitch.connected) return { missing: 'twitch' };
  if (metric.source === 'twitchVideos') {
    return twitch.pastStreams.flatMap(({ id, title, createdAt, viewCount }) =>
      known(timeOf(createdAt), viewCount, title || id),
    );
  }
  return followerRows(twitch.followerHistory, span);
}

function youtubeRows(metric: GrowthMetric, { youtube }: PlatformNumbers): GrowthRow[] | Missing {
  if ('error' in youtube) return { failed: youtube.error };
  if (!youtube.connected) return { missing: 'youtube' };
  return youtube.recentVideos.flatMap(({ id, title, publishedAt, viewCount, likeCount }) =>
    known(timeOf(publishedAt), metric.source === 'youtubeLikes' ? likeCount : viewCount, title || id),
  );
}

/** What a metric knows of a time, in the order in which its source tells it. */
export function growthRows(
  metric: GrowthMetric,
  span: Span,
  { streams, numbers }: { streams: readonly Stream[]; numbers: PlatformNumbers | null },
): GrowthRow[] | Missing | null {
  const rows =
    metric.source === 'streams'
      ? streams
          .filter(({ isLive }) => !isLive)
          .flatMap(stream => known(stream.startedAt, metric.valueOf(stream), shortDate(stream.startedAt)))
      : numbers && (metric.source.startsWith('twitch') ? twitchRows : youtubeRows)(metric, numbers, span);
  return Array.isArray(rows) ? rows.filter(({ ts }) => isWithin(ts, span)) : rows;
}

const BUCKETS_MAX = 400;

/** When the bucket begins that holds a moment, and the one after it: on the reader's own calendar. */
function bucketAt(at: number, bucket: Bucket, later = 0) {
  const date = new Date(at);
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  if (bucket === 'month') return new Date(year, month + later, 1).getTime();
  if (bucket === 'day') return new Date(year, month, day + later).getTime();
  const sinceMonday = (date.getDay() + 6) % 7;
  return new Date(year, month, day - sinceMonday + 7 * later).getTime();
}

/** One bar for each day, week or month, also for those without a stream. */
export function bucketRows(
  rows: readonly GrowthRow[],
  { from, to }: Span,
  bucket: Bucket,
  isAverage = false,
) {
  if (rows.length === 0) return [];
  const bars: { ts: number; value: number; name: string; when: string }[] = [];
  let start = bucketAt(from || Math.min(...rows.map(({ ts }) => ts)), bucket);
  while (start <= to && bars.length < BUCKETS_MAX) {
    const end = bucketAt(start, bucket, 1);
    const values = rows.filter(({ ts }) => ts >= start && ts < end).map(({ value }) => value);
    const sum = values.reduce((total, value) => total + value, 0);
    const name =
      // "Jan 27" would be a day.
      bucket === 'month' ? formatDate(start, { month: 'short', year: 'numeric' }) : shortDate(start);
    bars.push({
      ts: start,
      value: isAverage && values.length > 0 ? Math.round(sum / values.length) : Math.round(sum * 10) / 10,
      name,
      when: bucket === 'week' ? t('Week of {date}', { date: name }) : name,
    });
    start = end;
  }
  return bars;
}
