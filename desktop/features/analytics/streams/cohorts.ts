/*
 * Sorts viewers by when they first and last wrote, and lists the regulars who stayed away.
 * `viewerWindows` turns a request into boundary times, either in days or from the starts of
 * streams, and both exported functions measure against them. They also share `isLapsed`, so the
 * count and the list follow one rule. Each goes through the viewers once and keeps nothing between
 * calls.
 */
import type { Cohorts, Lapsed } from '#shared/contract/streamAnalytics.ts';
import type { ViewerStats } from '#shared/contract/viewerMetrics.ts';

const DAY_MS = 86_400_000;
const LONG_LAPSE_MS = 30 * DAY_MS;
const LONG_LAPSE_STREAMS = 10;
/** Who wrote less is no regular yet. */
const REGULAR_CHATS = 3;
const GIFT_WEIGHT = 5;

interface Asked {
  asOf: number;
  windowMs: number;
  /** Counts in streams where there are any; 0 counts days. */
  streams: number;
  /** When real streams began, the newest first. */
  starts: readonly number[];
  viewers: Iterable<ViewerStats>;
  isViewer: (viewer: ViewerStats) => boolean;
}

/**
 * Without any known start it falls back to days, even if streams were asked for, and reports a
 * `streamCount` of 0.
 */
function viewerWindows({ asOf, windowMs, streams, starts }: Asked) {
  if (streams <= 0 || starts.length === 0) {
    const recent = asOf - windowMs;
    return { recent, prior: recent - windowMs, longLapse: asOf - LONG_LAPSE_MS, streamCount: 0 };
  }
  // Clamped to the oldest known start: asking for three streams when two are known begins at the
  // second.
  const start = (position: number) => starts[Math.min(position, starts.length - 1)]!;
  // With 3 streams asked for and 5 known, `recent` is the third newest start and `prior` the
  // oldest. A bound of 0 lies before every real time, so `prior` 0 leaves nobody loyal and
  // `longLapse` 0 leaves nobody gone for too long.
  return {
    recent: start(streams - 1),
    prior: starts.length > streams ? start(2 * streams - 1) : 0,
    longLapse: starts.length > LONG_LAPSE_STREAMS ? start(LONG_LAPSE_STREAMS - 1) : 0,
    streamCount: Math.min(streams, starts.length),
  };
}
type Windows = ReturnType<typeof viewerWindows>;

const isLapsed = ({ lastSeen, chats }: ViewerStats, { recent, longLapse }: Windows) =>
  chats >= REGULAR_CHATS && lastSeen >= longLapse && lastSeen < recent;

/** How many of those who wrote are new, came back or are always there, and how many regulars stayed away. */
export function getCohorts(asked: Asked): Omit<Cohorts, 'knownSince'> {
  const windows = viewerWindows(asked);
  const counts = { newCount: 0, returningCount: 0, loyalCount: 0, lapsedCount: 0 };
  for (const viewer of asked.viewers) {
    if (viewer.chats === 0 || !asked.isViewer(viewer)) continue;
    // Who still watches hasn't gone.
    if (isLapsed(viewer, windows)) counts.lapsedCount++;
    // Whoever wrote nothing in the recent window belongs to none of the three groups below.
    if (viewer.lastChat < windows.recent) continue;
    if (viewer.firstChat >= windows.recent) counts.newCount++;
    else if (viewer.firstChat >= windows.prior) counts.returningCount++;
    else counts.loyalCount++;
  }
  const { recent: from, streamCount: streams } = windows;
  return { ...counts, asOf: asked.asOf, windowMs: asked.windowMs, streams, from };
}

/** The regulars who stayed away, the most faithful first. */
export function getLapsedViewers(asked: Asked, limit: number): Lapsed {
  const windows = viewerWindows(asked);
  // One gift counts as much as five chats.
  const weight = ({ chats, gifts }: ViewerStats) => chats + GIFT_WEIGHT * gifts;
  const lapsed: ViewerStats[] = [];
  let regulars = 0;
  for (const viewer of asked.viewers) {
    if (viewer.chats < REGULAR_CHATS || !asked.isViewer(viewer)) continue;
    regulars++;
    if (isLapsed(viewer, windows)) lapsed.push(viewer);
  }
  const rows = lapsed
    .sort((a, b) => weight(b) - weight(a))
    .slice(0, limit)
    .map(({ platform, user, userId, chats, gifts, coinsTotal, lastSeen }) => ({
      platform,
      user,
      userId,
      chats,
      gifts,
      coinsTotal,
      lastSeen,
      daysSince: Math.round((asked.asOf - lastSeen) / DAY_MS),
    }));
  // Counting by days is never early.
  return { rows, regulars, isEarly: asked.streams > 0 && asked.starts.length <= asked.streams };
}
