/*
 * Builds the list of insight cards from numbers that were already queried. `insightsOf` first
 * checks that there is enough activity to say anything, then asks each card's function and drops
 * the nulls. It reads no clock: `now` comes with the sources and is returned as `generatedAt`.
 */
import type { MetricsInsight, TimeseriesRow } from '#shared/contract/viewerMetrics.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { InsightNumbers } from '../viewers/queries/index.ts';
import { followerGrowth, weekOverWeek } from './growth.ts';
import { type Supporter, topSupporter } from './supporter.ts';
import { busiestHour, cadence, topPlatform } from './whenToStream.ts';

const ACTIVE_DAYS_MIN = 3;
const EVENTS_MIN = 100;

const EVENTS = [
  ...(['chats', 'likes', 'gifts', 'follows', 'subs', 'giftSubs'] as const),
  ...(['rewards', 'tips', 'raids', 'shares', 'joins'] as const),
];
const eventsOf = (day: TimeseriesRow) => EVENTS.reduce((sum, counter) => sum + day[counter], 0);

export interface InsightSources extends InsightNumbers {
  /** The biggest givers of TikTok coins ever, the first one first. */
  supporters: readonly Supporter[];
  /** Empty for every channel. */
  channel: string;
  now: number;
}

/** What the numbers say, in plain words. */
export function insightsOf(sources: InsightSources, t: Translate) {
  const { daily, now, channel: scopeChannel } = sources;
  const perDay = daily.map(eventsOf);
  const activeDays = perDay.filter(events => events > 0).length;
  const events = perDay.reduce((sum, one) => sum + one, 0);
  // Either shortage is enough: two active days with 500 events give no cards, nor do five days
  // with 60. The counts go back with the empty list, so that the caller can tell what is lacking.
  if (activeDays < ACTIVE_DAYS_MIN || events < EVENTS_MIN) {
    return { insights: [], generatedAt: now, scopeChannel, notEnough: { activeDays, events } };
  }
  // The cards keep this order in the result. `weekOverWeek` is spread because it returns a list,
  // which may be empty.
  const cards: (MetricsInsight | null)[] = [
    busiestHour(sources.heatmap, t),
    topPlatform(sources.platforms, t),
    ...weekOverWeek(daily, now, t),
    topSupporter(sources.supporters, scopeChannel, t),
    cadence(daily, t),
    followerGrowth(daily, t),
  ];
  return { insights: cards.filter(card => card !== null), generatedAt: now, scopeChannel };
}
