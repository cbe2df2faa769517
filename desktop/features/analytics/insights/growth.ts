/*
 * Compares the last seven daily rows with the seven before them and words the result as cards.
 * `twoWeeks` cuts the rows, `sumsOf` adds up one counter for both halves, and the difference
 * decides whether there is a card and what it says. Null stands for no card, so callers have to
 * filter the lists they get. Weeks are counted in rows, not by timestamps: the rows must come
 * oldest first, one for each day.
 */
import type { MetricsInsight, TimeseriesRow } from '#shared/contract/viewerMetrics.ts';
import { msg, verbatim } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { decimal } from '#shared/written.ts';
import { change, count, money, percent, signed } from './words.ts';

const WEEK = 7;
const DAY_MS = 86_400_000;
/**
 * Smaller moves of revenue or chat than these make no card. The follower limit hides nothing; it
 * only picks the closing sentence.
 */
const REVENUE_PERCENT = 5;
const CHAT_PERCENT = 10;
const FOLLOWER_PERCENT = 25;

type Counter = Exclude<keyof TimeseriesRow, 'ts'>;
type Days = readonly TimeseriesRow[];

const sum = (days: Days, counter: Counter) => days.reduce((total, day) => total + day[counter], 0);

/** Null while two weeks aren't over. */
function twoWeeks(daily: Days) {
  // With 13 rows there is no comparison. With 20, the first six are left out, the next seven
  // become `last` and the final seven `now`.
  if (daily.length < 2 * WEEK) return null;
  const days = daily.slice(-2 * WEEK);
  return { days, last: days.slice(0, WEEK), now: days.slice(WEEK) };
}
type Weeks = NonNullable<ReturnType<typeof twoWeeks>>;

const sumsOf = ({ last, now }: Weeks, counter: Counter) => [sum(last, counter), sum(now, counter)] as const;
const sparkline = ({ days }: Weeks, counter: Counter) => days.map(day => day[counter]);

const DRIVERS: [Counter, string][] = [
  ['coins', msg('TikTok gift coins')],
  ['bits', msg('Twitch bits')],
  ['tipsValue', msg('tips')],
  ['superchatsValue', msg('Super Chats')],
  ['subs', msg('subs')],
  ['giftSubs', msg('gift subs')],
];

/** What moved most. */
function driverNote(weeks: Weeks, t: Translate) {
  const moves = DRIVERS.map(([counter, label]) => {
    const [before, after] = sumsOf(weeks, counter);
    return { label, moved: after - before };
  });
  // Sizes are compared without their sign, so a fall can win: -300 coins beat +40 subs, and the
  // note still tells -300. On a tie the earlier entry of `DRIVERS` stays.
  const most = moves.reduce((best, one) => (Math.abs(one.moved) > Math.abs(best.moved) ? one : best));
  // If even the largest move is 0, none of the counters changed. The empty list then adds no
  // sentence to the detail.
  if (most.moved === 0) return [];
  const by = signed(most.moved, String(Math.round(most.moved)));
  return [
    t('Most of the move came from {label}, which shifted by {by} compared to the prior week.', {
      label: t(most.label),
      by,
    }),
  ];
}

function revenue(weeks: Weeks, t: Translate): MetricsInsight | null {
  const [before, after] = sumsOf(weeks, 'profit');
  const delta = change(before, after);
  // A delta of -4 makes no card, -5 does. Two weeks without any positive profit make none either,
  // whatever the delta says.
  if (Math.abs(delta) < REVENUE_PERCENT || (before <= 0 && after <= 0)) return null;
  const isUp = delta >= 0;
  const values = { now: money(after), before: money(before), percent: Math.abs(delta).toFixed(0) };
  const moved = isUp
    ? t(
        'Estimated revenue moved from {before} the previous 7 days to {now} this past week: a {percent}% increase.',
        values,
      )
    : t(
        'Estimated revenue moved from {before} the previous 7 days to {now} this past week: a {percent}% decrease.',
        values,
      );
  // A week before of exactly 0 gets words of its own, as there is no amount that a percentage
  // could be measured against.
  const words =
    before === 0
      ? {
          title: t('Revenue this week'),
          headline: t('New'),
          subline: t('{now} this week, none the week before', values),
          first: t('You earned an estimated {now} this past week, after nothing the week before.', values),
        }
      : {
          title: isUp ? t('Revenue trending up') : t('Revenue trending down'),
          headline: t(verbatim('{change}'), { change: percent(delta) }),
          subline: t('{now} this week vs {before} last week', values),
          first: moved,
        };
  // `first` opens the detail and is no field of a card, so it is taken out before the rest is
  // spread.
  const { first, ...card } = words;
  return {
    ...card,
    detail: [first, ...driverNote(weeks, t)].join(' '),
    kind: isUp ? 'up' : 'down',
    sparkline: sparkline(weeks, 'profit'),
    delta,
  };
}

/**
 * The highest single day rather than a sum, which would count somebody who came on two days twice.
 * Each half has seven rows, so `Math.max` never gets an empty list.
 */
const busiest = (days: Days) => Math.max(...days.map(({ activeUsers }) => activeUsers));

function chat(weeks: Weeks, t: Translate): MetricsInsight | null {
  const [before, after] = sumsOf(weeks, 'chats');
  const delta = change(before, after);
  // `weekOverWeek` has already dealt with a silent week after a busy one. Here `after` is 0 only
  // if `before` is 0 too, and a "down" card has at least one message to tell of.
  if (Math.abs(delta) < CHAT_PERCENT || (before === 0 && after === 0)) return null;
  const isUp = delta >= 0;
  const values = { now: count(after), before: count(before) };
  const [viewersBefore, viewers] = [busiest(weeks.last), busiest(weeks.now)];
  const detail = [
    isUp
      ? t('Chat volume rose from {before} to {now} messages week-over-week.', values)
      : t('Chat volume fell from {before} to {now} messages week-over-week.', values),
    ...(viewers === viewersBefore
      ? []
      : [
          t(
            "The busiest day's active viewers (anyone who chatted, joined, liked or gave) went from {before} to {now}.",
            { before: count(viewersBefore), now: count(viewers) },
          ),
        ]),
    t(
      'Chat is the best early sign of how your streams are going: a few quiet weeks in a row usually show up later as fewer follows and gifts.',
    ),
  ];
  const isOne = after === 1;
  const words =
    before === 0
      ? {
          title: t('Chat this week'),
          headline: t('New'),
          subline: isOne
            ? t('1 chat this week, none the week before')
            : t('{now} chats this week, none the week before', values),
        }
      : {
          title: isUp ? t('Chat engagement up') : t('Chat engagement down'),
          headline: t(verbatim('{change}'), { change: percent(delta) }),
          subline: isOne
            ? t('1 chat this week vs {before} last', values)
            : t('{now} chats this week vs {before} last', values),
        };
  return {
    ...words,
    detail: detail.join(' '),
    kind: isUp ? 'up' : 'down',
    sparkline: sparkline(weeks, 'chats'),
    delta,
  };
}

function aBreak(daily: Days, before: number, now: number, t: Translate): MetricsInsight {
  const newest = daily.findLast(({ chats }) => chats > 0);
  // `findLast` finds the newest day with chat because the rows run from old to new. If it began
  // 9.6 days ago, the card says 9 days; if 6.9 days ago, it still says 7, as the whole last week
  // was silent.
  const days = Math.max(WEEK, newest ? Math.floor((now - newest.ts) / DAY_MS) : 0);
  return {
    title: t('No streams this week'),
    headline: t('{days} days off', { days }),
    subline: t('{before} chats the week before', { before: count(before) }),
    detail: t(
      "Nothing was logged in the last 7 days, so there's nothing to compare yet. The week-over-week trends come back after your next stream.",
    ),
    kind: 'schedule',
  };
}

/** How this week compares with the one before it. */
export function weekOverWeek(daily: Days, now: number, t: Translate) {
  const weeks = twoWeeks(daily);
  if (!weeks) return [];
  const [before, after] = sumsOf(weeks, 'chats');
  // Has to come before the two cards, or a week off would be told as a collapse of chat. The break
  // card takes the place of both, revenue included.
  if (after === 0 && before > 0) return [aBreak(daily, before, now, t)];
  return [revenue(weeks, t), chat(weeks, t)];
}

export function followerGrowth(daily: Days, t: Translate): MetricsInsight | null {
  const weeks = twoWeeks(daily);
  if (!weeks) return null;
  const [before, after] = sumsOf(weeks, 'follows');
  if (before === 0 && after === 0) return null;
  const delta = change(before, after);
  // `perDay` spreads the newer week over all seven days, streamed or not: 21 follows make 3 a day.
  const values = {
    now: count(after),
    before: count(before),
    perDay: decimal(after / WEEK),
    change: signed(delta),
  };
  // Both limits are inclusive: +25 is an acceleration, -25 a slowdown, and 24 either way is
  // steady.
  const trend =
    delta >= FOLLOWER_PERCENT
      ? t(
          "That's a meaningful acceleration: worth investigating what changed (a featured stream, a viral clip, a new schedule).",
        )
      : delta <= -FOLLOWER_PERCENT
        ? t(
            'Notable slowdown: usually a missed schedule or a quieter content week. Worth comparing your stream times and topics across the two windows.',
          )
        : t('Roughly steady follower flow.');
  const gained = t(
    'You gained {now} new followers in the last 7 days ({perDay} per day on average), versus {before} the week before.',
    values,
  );
  // No small change is held back here, so two equal weeks make a card as well, and they count as
  // "up".
  return {
    title: t('Follower growth'),
    headline: t(verbatim('+{now}'), values),
    subline:
      before > 0
        ? t('{perDay} new followers / day · {change}% vs prior week', values)
        : t('{perDay} new followers / day · none the week before', values),
    detail: `${gained} ${trend}`,
    sparkline: sparkline(weeks, 'follows'),
    kind: after >= before ? 'up' : 'down',
  };
}
