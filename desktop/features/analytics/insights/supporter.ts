/*
 * Makes the card about the leading TikTok supporter, or none when the list is empty. It takes the
 * first two entries as they come and doesn't sort, so the caller has to pass the list with the
 * highest `_metric` first. The detail text is gathered sentence by sentence, and those without
 * data behind them are left out.
 */
import type { MetricsInsight, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { decimal, Written } from '#shared/written.ts';
import { count } from './words.ts';

/** `_metric`: the coins that counted. */
export type Supporter = Pick<ViewerStats, 'user' | 'gifts' | 'firstSeen'> & { _metric: number };

export function topSupporter(
  [leader, second]: readonly Supporter[],
  channel: string,
  t: Translate,
): MetricsInsight | null {
  if (!leader) return null;
  const name = leader.user || t('(unknown)');
  const values = { name, coins: count(leader._metric), gifts: count(leader.gifts) };
  const parts = [
    leader.gifts > 0
      ? t('{name} has gifted {coins} coins to your TikTok stream across {gifts} gift events.', values)
      : t('{name} has gifted {coins} coins to your TikTok stream.', values),
  ];
  // A missing or zero time gets no sentence, as it would otherwise read as a day around 1970.
  if (leader.firstSeen) {
    parts.push(
      t('First seen on {date}.', {
        date: new Written(language => new Date(leader.firstSeen).toLocaleDateString(language)),
      }),
    );
  }
  if (second) {
    // 5000 against 2500 coins gives 2, told as a lead of 2.0×. Equal coins give exactly 1 and so
    // the wording for a tie.
    const lead = leader._metric / second._metric;
    const runnerUp = second.user || t('(unknown)');
    parts.push(
      lead > 1
        ? t(
            "They're ahead of your #2 supporter ({name}) by {lead}×: heavy concentration. A simple shoutout / DM thank-you tends to lock in this kind of viewer for the long term.",
            { name: runnerUp, lead: decimal(lead) },
          )
        : t('Your top two supporters are roughly tied: {name} is right behind them.', { name: runnerUp }),
    );
  }
  return {
    title: t('Top TikTok supporter'),
    headline: name,
    subline: channel
      ? t('{coins} coins to {channel}', { ...values, channel })
      : t('{coins} coins to your stream', values),
    detail: parts.join(' '),
    kind: 'user',
    platform: 'tiktok',
  };
}
