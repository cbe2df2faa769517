/*
 * Completes posts and puts their state into words. postToEdit lays a stored post over the
 * defaults, and the other functions read such a post to tell which platforms it is for, what
 * blocks it, which badge it gets and when it goes out. Nothing here keeps state or changes the
 * post it is given.
 */
import type {
  PostStatus,
  ScheduledPost,
  SchedulerData,
  SchedulerPlatform,
  WeekSlot,
} from '#shared/contract/videoScheduler.ts';
import type { PillTone } from '../../components/controls/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { formatDateTime, msg, t, tp } from '../../i18n/index.ts';
import { relativeTimeText } from '../../i18n/times.ts';
import { isKnown, PLATFORM_NAMES } from './platforms.tsx';

/**
 * Copies of this are shallow: the empty tag lists and the slot and result objects are shared by
 * the posts made from it. Replace them in a post, never write into them.
 */
const EMPTY: ScheduledPost = {
  status: 'draft',
  title: '',
  description: '',
  videoPath: '',
  videoUrl: '',
  thumbnail: null,
  contentCategory: 'gaming',
  contentType: 'video',
  platforms: {
    youtube: {
      enabled: false,
      title: '',
      description: '',
      tags: [],
      visibility: 'public',
      categoryId: '20',
      thumbnail: null,
    },
    instagram: { enabled: false, caption: '', tags: [], mediaType: 'reel', thumbnail: null },
    tiktok: { enabled: false, caption: '', tags: [], privacy: 'public' },
    twitter: { enabled: false, tweet: '', tags: [] },
  },
  scheduleType: 'best',
  scheduledAt: null,
  bestTimeResult: null,
  selectedSlots: {},
  perPlatformScheduledAt: {},
  publishResults: {},
  error: null,
  publishedAt: null,
  createdAt: null,
  updatedAt: null,
};

/** A new post, or a stored one with all that it lacks. */
export function postToEdit(post: ScheduledPost | null, usualCategory = ''): ScheduledPost {
  // Goes by the default platforms, so the result has all four and drops any other id. A stored
  // TikTok entry of just { enabled: true } gains an empty caption, no tags and "public".
  const platforms = Object.entries(EMPTY.platforms).map(
    ([id, options]) => [id, { ...options, ...post?.platforms[id as SchedulerPlatform] }] as const,
  );
  // Counts only where the stored post has no category of its own, as the post is spread after it.
  const contentCategory = usualCategory || EMPTY.contentCategory;
  // Later entries win. The merged platforms must come last, or the post's incomplete ones would
  // replace them. A field stored as null stays null; defaults fill only absent ones.
  return { ...EMPTY, contentCategory, ...post, platforms: Object.fromEntries(platforms) };
}

/**
 * Filters and narrows in one pass, so each id returned has an entry in PLATFORM_NAMES.
 */
export const enabledOn = ({ platforms }: Pick<ScheduledPost, 'platforms'>) =>
  Object.entries(platforms).flatMap(([id, options]) => (options?.enabled && isKnown(id) ? [id] : []));

/** The storage's own address answers nobody without its keys. */
const isForKeysAlone = (address: string | null) =>
  URL.parse(address ?? '')?.host.endsWith('.r2.cloudflarestorage.com') === true;

/** What would keep a queued post from going out; "" where nothing does. */
export function obstacleOf(post: ScheduledPost, connections: SchedulerData['connections']) {
  // The checks run in order and the first obstacle found is the only one told.
  const platforms = enabledOn(post);
  // A platform without any entry counts as not connected.
  const missing = platforms.filter(id => !connections[id]?.connected).map(id => PLATFORM_NAMES[id]);
  if (missing.length > 0) {
    return t("Can't go out yet: connect {platforms} under Settings", { platforms: formatList(missing) });
  }
  // Has to be asked separately, since the last check is content with any address that isn't empty.
  if (isForKeysAlone(post.videoUrl)) {
    return t(
      "Can't go out yet: nobody can open its video. Add the storage's public address under Settings, then upload it again",
    );
  }
  // X alone takes a text without one.
  const needsVideo = platforms.some(id => id !== 'twitter');
  // A post for X alone passes without a video; one for X and YouTube doesn't.
  return needsVideo && !post.videoUrl ? t("Can't go out yet: it has no video") : '';
}

const BADGES: Record<PostStatus, [label: string, tone: PillTone]> = {
  scheduled: [msg('Scheduled'), 'accent'],
  draft: [msg('Draft'), 'neutral'],
  published: [msg('Published'), 'success'],
  failed: [msg('Failed'), 'danger'],
  processing: [msg('Publishing…'), 'warning'],
};
/**
 * A status outside the table gets the draft badge, and the own-property check keeps inherited
 * names from being taken for one.
 */
export const postStatusBadge = (status: string) =>
  BADGES[Object.hasOwn(BADGES, status) ? (status as PostStatus) : 'draft'];

/** The day is kept by its English name. */
export const slotText = ({ dayOfWeek, time }: WeekSlot) => t('{day} at {time}', { day: t(dayOfWeek), time });
/**
 * With no first slot the day comparison is already false, so its time is never read.
 */
export const isSameSlot = (one: WeekSlot | null | undefined, other: WeekSlot) =>
  one?.dayOfWeek === other.dayOfWeek && one.time === other.time;

/** When it goes out, or went. `isBest`: the app had a say in it. */
export function timingOf(post: ScheduledPost): { text: string; isBest?: boolean; isPending?: boolean } {
  const { status, scheduleType, scheduledAt, bestTimeResult, publishedAt } = post;
  // Stays empty without a scheduled time, which the branches below use as their test.
  const planned = scheduledAt && `${formatDateTime(scheduledAt)} (${relativeTimeText(scheduledAt)})`;
  // Comes before the schedule types, because a published post keeps its type and would otherwise
  // still read "Post now".
  if (status === 'published') {
    // The badge says it, where nobody knows when.
    return { text: publishedAt ? t('Published {date}', { date: formatDateTime(publishedAt) }) : '' };
  }
  if (scheduleType === 'now') return { text: t('Post now') };
  if (scheduleType === 'specific') return { text: planned || t('No time set') };
  // A time that is already set wins over the count of slots below.
  if (planned) return { text: planned, isBest: true };
  if (!bestTimeResult) return { text: t('Best time pending analysis'), isBest: true, isPending: true };
  // A platform may be listed with null instead of a slot; those are left out of the count.
  const count = Object.values(post.selectedSlots).filter(Boolean).length;
  const text = tp(count, 'AI-optimized: {count} platform timed', 'AI-optimized: {count} platforms timed');
  return { text, isBest: true };
}
