/*
 * Turns scheduled posts from what a page sends into database rows and back, and works out when
 * they go out. sanitizePost is strict where a wrong value would do harm and throws, while
 * rowToPost puts up with whatever is stored. timesOf returns just the time columns, which a caller
 * lays over the row; it gets dates for chosen hours from nextTimeOf. The functions keep no state
 * and write nothing.
 */
import { isDeepStrictEqual } from 'node:util';
import {
  type PostPlatformOptions,
  type PostStatus,
  SCHEDULER_PLATFORMS,
  type ScheduledPost,
  type WeekSlot,
} from '#shared/contract/videoScheduler.ts';
import { msg } from '#shared/msg.ts';
import { cut, isList, isObject, isText, own, textOrNull, toText } from '#shared/settings/rules.ts';
import { partsIn, zonedTime } from '#shared/zonedTime.ts';
import type { Row } from '../../connectors/supabase.ts';
import { orElse } from '../../lib/guard.ts';

/** As a data address. The page makes larger pictures smaller; half of one would show nothing. */
const LONGEST_PICTURE = 2 * 1024 * 1024;
/**
 * In the order of `getUTCDay`, Sunday being 0: nextTimeOf uses the place in this list as the
 * number of the weekday.
 */
const DAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];
const STATUSES = ['scheduled', 'draft', 'published', 'failed', 'processing'] as const;

const text = (value: unknown, max: number) => (isText(value) ? cut(value, max) : '');
/**
 * Gives back the known value itself or the fallback, so nothing outside the list gets through.
 */
const oneOf = <Value extends string>(values: readonly Value[], value: unknown, otherwise: Value): Value =>
  values.find(known => known === value) ?? otherwise;
/**
 * A list counts as nothing here, so `selected_slots: []` reads as an empty object.
 */
const anObject = (value: unknown) => (isObject(value) && !isList(value) ? value : {});
const mapValues = <Value>(record: unknown, read: (value: unknown) => Value) =>
  Object.fromEntries(Object.entries(anObject(record)).map(([name, value]) => [name, read(value)]));

/**
 * Throws instead of cutting, unlike the texts. A picture of exactly the longest length still
 * passes.
 */
function picture(value: unknown) {
  if (!isText(value) || !value) return null;
  if (value.length <= LONGEST_PICTURE) return value;
  throw new Error(msg('A thumbnail is too large. Pick a smaller picture.'));
}

/**
 * sanitizePost uses the default reader, which refuses large pictures. rowToPost hands in a lenient
 * one, since a stored post must be shown whatever its picture.
 */
function optionsOf(value: unknown, readPicture = picture): PostPlatformOptions {
  if (!isObject(value) || isList(value)) return { enabled: false };
  const options = value as Record<string, unknown>;
  // Each platform gets the same full set of fields, whether it uses them or not. `enabled` goes by
  // truthiness, so 1 switches it on, and an empty category becomes '20'.
  return {
    enabled: Boolean(options.enabled),
    title: text(options.title, 500),
    description: text(options.description, 5000),
    caption: text(options.caption, 2200),
    tweet: text(options.tweet, 280),
    tags: isList(options.tags) ? options.tags.slice(0, 50).map(tag => cut(toText(tag), 100)) : [],
    visibility: oneOf(['public', 'unlisted', 'private'], options.visibility, 'public'),
    mediaType: oneOf(['post', 'reel', 'story'], options.mediaType, 'reel'),
    privacy: oneOf(['public', 'friends', 'private'], options.privacy, 'public'),
    categoryId: text(options.categoryId, 10) || '20',
    thumbnail: readPicture(options.thumbnail),
  };
}

/**
 * No value means no time, but one that can't be read is refused, so that a post doesn't silently
 * lose its date.
 */
function isoTime(value: unknown) {
  if (!value) return null;
  const at = new Date(value as string | number);
  if (Number.isNaN(at.getTime())) throw new Error(msg("That date and time can't be read. Pick it again."));
  return at.toISOString();
}

/** What a page sent, as the database keeps it. Refusals are sentences that whoever shows them translates. */
export const sanitizePost = (post: Record<string, unknown>) => ({
  status: oneOf(STATUSES, post.status, 'draft'),
  title: text(post.title, 500),
  description: text(post.description, 5000),
  video_path: text(post.videoPath, 2000) || null,
  video_url: text(post.videoUrl, 2000) || null,
  thumbnail: picture(post.thumbnail),
  content_category: text(post.contentCategory, 100) || 'gaming',
  content_type: text(post.contentType, 100) || 'video',
  platforms: Object.fromEntries(
    SCHEDULER_PLATFORMS.map(platform => [platform, optionsOf(own(post.platforms, platform))]),
  ),
  schedule_type: oneOf(['now', 'specific', 'best'], post.scheduleType, 'best'),
  scheduled_at: isoTime(post.scheduledAt),
  best_time_result: isObject(post.bestTimeResult) ? post.bestTimeResult : null,
  selected_slots: anObject(post.selectedSlots),
  per_platform_scheduled_at: anObject(post.perPlatformScheduledAt),
  publish_results: anObject(post.publishResults),
  error: text(post.error, 500) || null,
});

/** Whoever publishes writes it down in words of their own. */
function resultOf(result: unknown) {
  // `error` may be a text or an object with a `message`; both end up as a text. Anything but `ok:
  // true` counts as failed.
  const error = own(result, 'error');
  return { ok: own(result, 'ok') === true, error: toText(error) || toText(own(error, 'message')) };
}

/**
 * Milliseconds, or null for what is missing or unreadable. Unlike isoTime it never refuses a bad
 * date text, because one bad column must not hide the post.
 */
const momentOf = (value: unknown) => (value ? Date.parse(String(value)) || null : null);

/** Other programs write into the database too. */
export const rowToPost = (row: Row) =>
  ({
    id: toText(row.id),
    status: row.status as PostStatus,
    title: toText(row.title),
    description: toText(row.description),
    videoPath: textOrNull(row.video_path),
    videoUrl: textOrNull(row.video_url),
    thumbnail: textOrNull(row.thumbnail),
    contentCategory: toText(row.content_category),
    contentType: toText(row.content_type),
    platforms: mapValues(row.platforms, options => optionsOf(options, textOrNull)),
    scheduleType: row.schedule_type,
    scheduledAt: momentOf(row.scheduled_at),
    bestTimeResult: row.best_time_result ?? null,
    selectedSlots: anObject(row.selected_slots),
    perPlatformScheduledAt: anObject(row.per_platform_scheduled_at),
    publishResults: mapValues(row.publish_results, resultOf),
    error: textOrNull(row.error),
    publishedAt: momentOf(row.published_at),
    createdAt: momentOf(row.created_at),
    updatedAt: momentOf(row.updated_at),
  }) as ScheduledPost;

/** The next such hour in this zone; today's is a week away. Null for what is none. */
export function nextTimeOf(slot: unknown, zone: string, now = Date.now()): string | null {
  // A slot that is null or no object has no day, so it ends as null below.
  const { dayOfWeek, time } = anObject(slot) as Partial<WeekSlot>;
  const weekday = DAYS.indexOf(toText(dayOfWeek).toLowerCase());
  // Takes '9:05' and '18:30' but not '18'. Without a match both numbers are undefined, and the
  // next line returns null; it also turns away hours like 24:00.
  const [, h, min] = /^(\d{1,2}):(\d\d)$/.exec(toText(time))?.map(Number) ?? [];
  if (weekday < 0 || h === undefined || min === undefined || h > 23 || min > 59) return null;
  return orElse(null, () => {
    const { y, m, d } = partsIn(now, zone);
    // The zone's calendar date, put into UTC just to count days. The weekday is thus the one in
    // that zone, even when it is already tomorrow in UTC.
    const today = new Date(Date.UTC(y, m - 1, d));
    // Moves on by 1 to 7 days, never 0. From Wednesday (3) to Friday (5) it is (5 - 3 + 6) % 7 + 1
    // = 2; for the same weekday it is 6 % 7 + 1 = 7. Days past the end of a month roll over into
    // the next.
    today.setUTCDate(d + ((weekday - today.getUTCDay() + 6) % 7) + 1);
    const date = { y: today.getUTCFullYear(), m: today.getUTCMonth() + 1, d: today.getUTCDate() };
    return new Date(zonedTime({ ...date, h, min }, zone)).toISOString();
  });
}

/**
 * When a post goes out, whether it is new, changed or moved. `before` is the post as it was: an hour of the week that was
 * chosen then keeps its date, or each correction of a title would put the post off by a week.
 */
export function timesOf(row: Row, before: Row | null, zone: string, now = Date.now()): Row {
  const isQueued = row.status === 'scheduled';
  // Comes before the check of the queue, so this choice sets a time for every status.
  if (row.schedule_type === 'now') {
    return { scheduled_at: new Date(now).toISOString(), per_platform_scheduled_at: {} };
  }
  if (!isQueued) return {};
  if (row.schedule_type === 'specific') {
    // The row already holds the time, so it isn't returned; merging the result leaves it in place.
    if (!row.scheduled_at) throw new Error(msg('Pick a date and time first.'));
    // Those of hours that were chosen before.
    return { per_platform_scheduled_at: {} };
  }
  const times = Object.entries(anObject(row.selected_slots)).flatMap(([platform, slot]) => {
    // Only an explicit false leaves a platform out. One that the row doesn't mention still counts.
    if (!slot || own(own(row.platforms, platform), 'enabled') === false) return [];
    const planned = toText(own(before?.per_platform_scheduled_at, platform));
    const isSame = isDeepStrictEqual(own(before?.selected_slots, platform), slot);
    // A planned time stays while its slot is unchanged and it lies ahead. Once it has passed, or
    // if there was none and `Date.parse` gives NaN, the next such hour is taken.
    const time = isSame && Date.parse(planned) > now ? planned : nextTimeOf(slot, zone, now);
    return time ? [[platform, time] as const] : [];
  });
  // ISO times in UTC sort as text in the order of time, so the first is the earliest. The post as
  // a whole carries that one.
  const first = times.map(([, time]) => time).sort()[0];
  if (!first) throw new Error(msg('Pick one of the best times first.'));
  return { per_platform_scheduled_at: Object.fromEntries(times), scheduled_at: first };
}
