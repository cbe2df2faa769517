/*
 * Picks up to three tips for the streamer from the busy grid, the server's answer and the streams
 * of the range. Each tip has a function that returns null when its conditions aren't met;
 * `nextTips` calls them in order of use, drops the nulls and cuts the rest. The order therefore
 * decides what is lost when all four apply. An answer that is still null just leaves out the tips
 * that need it.
 */
import { CalendarClock, Heart, type LucideIcon, MessageCircleHeart, Repeat } from 'lucide-react';
import { formatNumber, t } from '../../../i18n/index.ts';
import { hourName, timesText, weekdayName } from '../formats.ts';
import { giftText } from '../giftText.ts';
import { openViewerHistory } from '../open.ts';
import type { Stream } from '../stream.ts';
import { type BusyGrid, startOf } from './busyGrid.ts';
import { type Labels, RANGES, type RangeKey } from './ranges.ts';
import type { Overview } from './totals.ts';

export interface Tip {
  key: 'time' | 'thanks' | 'cadence' | 'welcome';
  icon: LucideIcon;
  title: string;
  why: string;
  action?: { label: string; run: () => void };
}

const TIPS_MAX = 3;
const BUSY_RATIO = 1.5;
/**
 * With fewer active squares, the average is too thin for one of them to stand out.
 */
const SLOTS_MIN = 3;
/** Live on fewer days than two a week. */
const REGULAR = 2 / 7;
const NEWCOMERS_MIN = 10;
const FEW_CAME_BACK = 0.2;

function timeTip({ best, active }: BusyGrid): Tip | null {
  // A time at which the streamer is usually live already is no news, however busy; the cadence tip
  // may use it instead.
  if (!best || best.isUsual || active < SLOTS_MIN || best.ratio < BUSY_RATIO) return null;
  const ratio = timesText(best.ratio);
  return {
    key: 'time',
    icon: CalendarClock,
    title: t('Go live {day} around {time}', { day: weekdayName(best.day), time: hourName(startOf(best)) }),
    why: t("That's your busiest time: {ratio}× more chat than your average hour live.", { ratio }),
  };
}

function thanksTip(answer: Overview | null, { period }: Labels): Tip | null {
  // Takes the first supporter as the answer orders them; an empty list gives no tip.
  const top = answer?.people.supporters[0];
  if (!top || top.value < 1) return null;
  return {
    key: 'thanks',
    icon: Heart,
    title: t('Thank {name} on stream', { name: top.user || '?' }),
    why: t('{gift} in {period}: your top supporter.', { gift: giftText(top), period }),
    action: {
      label: t('See their chat'),
      run: () => openViewerHistory(top),
    },
  };
}

/** The weekday and hour at which most streams began; of several the one of the newest stream. */
function usualStart(streams: readonly Stream[]) {
  const starts = streams.map(({ startedAt }) => new Date(startedAt));
  const groups = Map.groupBy(starts, start => `${start.getDay()}:${start.getHours()}`);
  // The sort is stable and groups keep the order in which they were first met. As streams come
  // newest first, a tie goes to the group of the newest. There must be at least one stream, which
  // the caller has checked.
  const [most] = [...groups.values()].sort((a, b) => b.length - a.length);
  return { day: most![0]!.getDay(), hour: most![0]!.getHours() };
}

function cadenceTip({ streams, busy: { best }, range, isKnown }: Known): Tip | null {
  const { days } = RANGES[range];
  if (!isKnown) return null;
  // Days, not streams: two on the same local date count once.
  const live = new Set(streams.map(({ startedAt }) => new Date(startedAt).toDateString())).size;
  // In 7 days one live day gets the tip and two don't; in 30 days the limit lies between 8 and 9.
  // No live days ends it here too, since `usualStart` needs a stream.
  if (live === 0 || live / days >= REGULAR) return null;
  // A square of the week is three hours wide: nobody starts at its edge.
  const inBest = best?.isUsual
    ? streams.filter(({ startedAt }) => new Date(startedAt).getDay() === best.day)
    : [];
  // When the best time is a usual one, only streams of that weekday count. If none began on it, as
  // when one ran past midnight, all of them do.
  const { day, hour } = usualStart(inBest.length > 0 ? inBest : streams);
  const when = { day: weekdayName(day), time: hourName(hour) };
  return {
    key: 'cadence',
    icon: Repeat,
    title: best?.isUsual
      ? t('Keep {day} at {time}, every week', when)
      : t('Try {day} at {time}, every week', when),
    why: t(
      'You were live on {n} of the last {days} days. Going live at the same time each week helps viewers find you.',
      { n: formatNumber(live), days: formatNumber(days) },
    ),
  };
}

function welcomeTip(answer: Overview | null): Tip | null {
  const { couldComeBack, cameBack } = answer?.people ?? { couldComeBack: 0, cameBack: 0 };
  // The minimum is checked first, so the division is never by 0. 1 of 10 coming back gives the
  // tip, 2 of 10 no longer.
  if (couldComeBack < NEWCOMERS_MIN || cameBack / couldComeBack >= FEW_CAME_BACK) return null;
  return {
    key: 'welcome',
    icon: MessageCircleHeart,
    title: t('Welcome new chatters by name'),
    why: t("Most first-time chatters don't come back. A quick hello on stream helps them stick around."),
  };
}

interface Known {
  range: RangeKey;
  labels: Labels;
  /** Of the range, the newest first. */
  streams: readonly Stream[];
  busy: BusyGrid;
  answer: Overview | null;
  /** The app was there for all of the range, and a week longer, by which newcomers are told from regulars. */
  isKnown: boolean;
  hasRegulars: boolean;
  isLive: boolean;
}

/** What to try next, the most useful first. */
export const nextTips = (known: Known): Tip[] =>
  [
    timeTip(known.busy),
    thanksTip(known.answer, known.labels),
    cadenceTip(known),
    known.isLive || !known.hasRegulars ? null : welcomeTip(known.answer),
  ]
    .filter(tip => tip !== null)
    .slice(0, TIPS_MAX);
