/*
 * Puts a range's totals into a headline and a body, measured against the range before it. Without
 * earlier totals it tells what came of the range alone; with them, the number of streams and the
 * chats per hour live decide the wording. The cases are tried in order and the first that fits
 * wins, so moving one changes what is said. Nothing is fetched or kept here: totals, labels and
 * the kept-schedule flag all come from the caller.
 */
import { formatDate, formatNumber, t, tp } from '../../../i18n/index.ts';
import { durationText, HOUR } from '../formats.ts';
import type { Labels } from './ranges.ts';
import type { Totals } from './totals.ts';

/** A change in chats an hour that is more than chance. */
const NOTABLE = 0.2;

/**
 * A range without hours gives 0, not a division by zero; `compared` takes that as no rate to
 * measure against.
 */
const perHour = ({ chats, hours }: Totals) => (hours > 0 ? chats / hours : 0);

/** What came of a range that nothing can be compared with. */
function cameOf({ streams, follows, chats, hours }: Totals) {
  // Each value is a finished phrase with its own plural, so a headline can join two counts without
  // a form for every mix of one and many.
  return {
    streams: tp(streams, '{count} stream', '{count} streams'),
    followers: tp(follows, '{count} new follower', '{count} new followers'),
    chats: tp(chats, '{count} chat', '{count} chats'),
    hours: durationText(hours * HOUR),
  };
}

/** What can be said of a range when the app wasn't there for the one before it. */
function alone(now: Totals, { span }: Labels, since: number) {
  const came = cameOf(now);
  // Followers make the better headline, but 0 of them would read badly, so chats take their place
  // then.
  return {
    headline: now.follows > 0 ? t('{followers} in {streams}.', came) : t('{streams} and {chats}.', came),
    body: tp(
      now.streams,
      "You went live once in the last {span}, for {hours}. Sendaro has known your streams since {date}, so there's nothing to compare it with yet.",
      "You went live {count} times in the last {span}, for {hours} in all. Sendaro has known your streams since {date}, so there's nothing to compare them with yet.",
      { span, hours: came.hours, date: formatDate(since, { dateStyle: 'medium' }) },
    ),
  };
}

/** What can be said of a range that follows one without any stream. */
function goodStart(now: Totals, { span, before }: Labels) {
  // The number of streams picks the singular or plural sentence, and follows decide the headline.
  const { streams: count, follows } = now;
  const came = cameOf(now);
  const values = { span, before, hours: came.hours };
  return {
    headline:
      follows > 0
        ? t('Good start: {followers} in {streams}.', came)
        : t('Good start: {streams} and {chats}.', came),
    body: tp(
      count,
      "You went live once in the last {span}, for {hours}. You didn't stream in {before}, so there's nothing to compare it with yet.",
      "You went live {count} times in the last {span}, for {hours} in all. You didn't stream in {before}, so there's nothing to compare them with yet.",
      values,
    ),
  };
}

export interface Beside {
  /** Null when the app wasn't there for all of it: it knows the streams `since` then. */
  earlier: Totals | null;
  since: number;
  /** As many streams in each week as before. */
  isKept: boolean;
}

/** How a range went beside the one before it; null when there was no stream in either. */
export function summarySentences(now: Totals, { earlier, since, isKept }: Beside, labels: Labels) {
  // Null means the earlier range isn't fully known, which differs from totals of 0: those go on to
  // `compared` and may become a good start.
  if (!earlier) return now.streams > 0 ? alone(now, labels, since) : null;
  const said = compared(now, earlier, labels, isKept);
  if (!said || !isKept) return said;
  const why = t("{span} aren't whole weeks, so the same schedule can come to a stream more or less.", labels);
  // The reason is added whatever the headline, since the body may name a number of streams that
  // seems not to fit a kept schedule.
  return { ...said, body: `${said.body} ${why}` };
}

function compared(now: Totals, earlier: Totals, labels: Labels, isKept: boolean) {
  const { period, before } = labels;
  // Ranges without streams are settled first, so below this both have at least one and neither
  // "down from" nor "up from" can name 0.
  if (now.streams === 0) {
    return earlier.streams === 0
      ? null
      : {
          headline: t('No streams in {period}.', { period }),
          body: tp(
            earlier.streams,
            'You went live once in {before}. Your numbers pick up again with your next stream.',
            'You went live {count} times in {before}. Your numbers pick up again with your next stream.',
            { before },
          ),
        };
  }
  if (earlier.streams === 0) return goodStart(now, labels);

  const usual = perHour(earlier);
  // With no earlier rate the change counts as 0, so only the number of streams can make news.
  // Otherwise 50 chats an hour after 40 give 0.25, and 30 after 40 give -0.25.
  const change = usual > 0 ? perHour(now) / usual - 1 : 0;
  // `pct` has no sign, as the sentences themselves say up, dropped or fewer.
  const values = {
    before,
    pct: formatNumber(Math.round(Math.abs(change) * 100)),
    now: formatNumber(now.streams),
    // biome-ignore lint/suspicious/noThenProperty: so the sentences call it.
    then: formatNumber(earlier.streams),
    streams: tp(now.streams, '{count} stream', '{count} streams'),
  };
  // Comes before the stream counts, so busier chat is the headline even when there were fewer
  // streams.
  if (change >= NOTABLE) {
    return {
      headline: t('Your chat is getting busier.'),
      body: t('Chat per hour live is up {pct}% on {before}, across {streams}.', values),
    };
  }
  // A kept schedule skips this, because its missing stream comes from the odd days of the range.
  // Among fewer streams, a drop of 20% or more is a quieter stretch; anything milder held up.
  if (now.streams < earlier.streams && !isKept) {
    return change > -NOTABLE
      ? {
          headline: t('Fewer streams, but each one held up.'),
          body: tp(
            now.streams,
            'You went live once, down from {then} times. Per hour, chat was about as busy as before, so going live more often is the quickest way to grow.',
            'You went live {now} times, down from {then}. Per hour, chat was about as busy as before, so going live more often is the quickest way to grow.',
            values,
          ),
        }
      : {
          headline: t('A quieter stretch.'),
          body: tp(
            now.streams,
            'You went live once, down from {then} times, and chat per hour live dropped {pct}%.',
            'You went live {now} times, down from {then}, and chat per hour live dropped {pct}%.',
            values,
          ),
        };
  }
  if (change <= -NOTABLE) {
    return {
      headline: t('Chat was quieter per hour.'),
      body: t('{pct}% fewer chats per hour live than {before}. Your busiest times below may help.', values),
    };
  }
  // By now chat is within 20% either way. More streams are news unless the schedule was kept; then
  // it's steady, as with equal counts.
  return now.streams > earlier.streams && !isKept
    ? {
        headline: t('More streams, and chat kept up.'),
        body: t('You went live {now} times, up from {then}, with chat per hour about the same.', values),
      }
    : {
        headline: t('Steady: about the same as before.'),
        body: t('{streams}, with chat per hour close to {before}.', values),
      };
}
