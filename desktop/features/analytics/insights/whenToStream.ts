/*
 * Makes three cards: the busiest hour of the week, the platform that earned most, and how many
 * days a week had activity. The functions are independent and share no state; each takes plain
 * rows and a translator, and returns null when there is nothing to tell. Numbers are worked out
 * first, then formatted into one set of values that the texts draw on, while thresholds choose
 * between the wordings.
 */
import type {
  Heatmap,
  MetricsInsight,
  PlatformBreakdownRow,
  TimeseriesRow,
} from '#shared/contract/viewerMetrics.ts';
import { verbatim } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isTipService, platformLabel } from '#shared/platforms/list.ts';
import { WEEKDAYS } from '#shared/weekdays.ts';
import { decimal, Written } from '#shared/written.ts';
import { count, money } from './words.ts';

/**
 * How many times the average active hour the top hour must reach to be called busier; exactly 1.5
 * is enough.
 */
const BUSIER = 1.5;

/** The hours of the heatmap are the streamer's own. */
export function busiestHour(heatmap: Heatmap, t: Translate): MetricsInsight | null {
  // Seven rows of 24 hours become one list, so a place in it holds both: 92 is row 3 (92 / 24,
  // rounded down) and hour 20 (92 % 24).
  const cells = heatmap.flat();
  const most = Math.max(...cells);
  if (most === 0) return null;
  // Hours without any activity are left out, or the many empty ones would pull the average down.
  // With 40 and 10 as the only active hours it is 25. There is at least one here, so nothing is
  // divided by zero.
  const active = cells.filter(cell => cell > 0);
  const average = active.reduce((sum, cell) => sum + cell, 0) / active.length;
  // When several hours tie, the earliest in the week wins.
  const busiest = cells.indexOf(most);
  // The date is a mere carrier for the hour. It is both built and written in UTC, so the time zone
  // of the PC can't shift it; the language decides between forms such as "8 PM" and "20".
  const hour = new Written(language =>
    new Date(Date.UTC(2000, 0, 1, busiest % 24)).toLocaleTimeString(language, {
      hour: 'numeric',
      timeZone: 'UTC',
    }),
  );
  const values = {
    weekday: t(WEEKDAYS[Math.floor(busiest / 24)]!),
    hour,
    count: count(most),
    ratio: decimal(most / average),
    average: count(Math.round(average)),
  };
  const isBusier = most / average >= BUSIER;
  return {
    title: t('Your busiest hour'),
    headline: t(verbatim('{weekday} {hour}'), values),
    subline: isBusier
      ? t('{count} chats and alerts in this hour · {ratio}× busier than your typical streaming hour', values)
      : t('{count} chats and alerts in this hour · roughly average for your active hours', values),
    detail: t(
      'Across the selected window, {weekday} at {hour} (your time) is consistently your busiest hour with {count} chats and alerts. Your average active hour sees ~{average}, so this slot is {ratio}× the norm. Anchoring streams around this window tends to compound: returning viewers know when to find you and the platform\'s "going live" notifications go out at a time chat is already primed.',
      values,
    ),
    kind: 'schedule',
  };
}

export function topPlatform(platforms: readonly PlatformBreakdownRow[], t: Translate): MetricsInsight | null {
  // Sorts a copy, as the caller's list is read-only.
  const [top, runnerUp] = platforms.toSorted((a, b) => b.profit - a.profit);
  // Without a profit above zero there is no top earner, and the share below would have nothing to
  // divide by.
  if (!top || top.profit <= 0) return null;
  const total = platforms.reduce((sum, { profit }) => sum + profit, 0);
  // 30 of 39.5 is 75.9%, rounded to 76. The thresholds below compare this rounded share, so 69.5%
  // already counts as 70.
  const share = Math.round((top.profit / total) * 100);
  /** Tips never say by which service they came. */
  const nameOf = (id: string) => (isTipService(id) ? t('Tips') : platformLabel(id));
  const platform = nameOf(top.platform);
  const parts = [
    t(
      '{platform} contributed {money} of an estimated {total} in revenue this window: {share}% of the total.',
      { platform, money: money(top.profit), total: money(total), share },
    ),
  ];
  // A runner-up that earned nothing is not mentioned, which also keeps the ratio from dividing by
  // zero.
  if (runnerUp && runnerUp.profit > 0) {
    parts.push(
      t('Your runner-up is {other} at {money}, so {platform} is currently outperforming it {ratio}×.', {
        other: nameOf(runnerUp.platform),
        money: money(runnerUp.profit),
        platform,
        ratio: decimal(top.profit / runnerUp.profit),
      }),
    );
  }
  if (share >= 70) {
    parts.push(
      t(
        "That's a high concentration: if {platform} drops, the rest won't easily backfill. Worth diversifying engagement on the runner-up platforms.",
        { platform },
      ),
    );
  } else if (share >= 40) {
    parts.push(
      t(
        'Healthy lead, but the secondary platforms are still pulling weight: you have a multi-platform revenue base.',
      ),
    );
  } else {
    parts.push(t('Revenue is split fairly evenly across platforms: every channel matters here.'));
  }
  return {
    title: t('Top earning platform'),
    headline: t(verbatim('{money}'), { money: money(top.profit) }),
    subline: t('{platform} · {share}% of estimated revenue', { platform, share }),
    detail: parts.join(' '),
    kind: 'money',
    platform: top.platform,
  };
}

const CADENCE_DAYS = 28;

export function cadence(daily: readonly TimeseriesRow[], t: Translate): MetricsInsight | null {
  if (daily.length < 7) return null;
  // The latest 28 rows, or all of them when there are fewer; this needs the rows to be oldest
  // first.
  const days = daily.slice(-CADENCE_DAYS);
  // Any chat, gift, like or follow makes a day active; profit alone doesn't.
  const active = days.filter(
    ({ chats, gifts, likes, follows }) => chats + gifts + likes + follows > 0,
  ).length;
  if (active === 0) return null;
  // Divides by the weeks really covered, not by four: 7 active days of 14 are 7 / 2 = 3.5 a week.
  const perWeek = active / (days.length / 7);
  const values = { active, days: days.length, perWeek: decimal(perWeek) };
  const advice =
    perWeek >= 5
      ? t(
          "That's a heavy cadence; consistency is your strongest asset right now and platform algorithms reward it.",
        )
      : perWeek >= 3
        ? t(
            'Solid mid-cadence schedule. Adding even one more day per week tends to be the single biggest unlock for follower growth.',
          )
        : t(
            'Lighter cadence. If revenue or follower goals are stalling, raising frequency to 3+ days/week is usually the highest-leverage change.',
          );
  const logged = t(
    'Activity was logged on {active} of the last {days} days: averaging {perWeek} active days per week.',
    values,
  );
  return {
    title: t('Streaming cadence'),
    headline: t('{perWeek} days / week', values),
    subline: t('Active on {active} of the last {days} days', values),
    detail: `${logged} ${advice}`,
    kind: 'schedule',
  };
}
