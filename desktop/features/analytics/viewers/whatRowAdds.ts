import type { MetricsEventRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import type { EventClass, StreamEvent } from '#shared/events.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { eventIn } from './rowEvent.ts';

/** US dollars: what the streamer gets of it, roughly. */
const PROFIT_RATES = { tiktokDiamond: 0.005, twitchBit: 0.01 };
/** Of a subscription. On YouTube each channel sets the price of its own. */
const SUB_RATES: Readonly<Record<string, number>> = { twitch: 2.5, kick: 4.75 };

/** What an event brought, in US dollars. */
export function profitOf(event: StreamEvent, platform: string): number {
  const subRate = SUB_RATES[platform] ?? 0;
  switch (event.eventClass) {
    case 'tip':
    case 'superchat':
      return event.money?.usd ?? 0;
    case 'virtual_gift':
      return event.money?.unit === 'coins' ? event.money.value * PROFIT_RATES.tiktokDiamond : 0;
    case 'cheer':
      return platform === 'twitch' ? (event.money?.value ?? 0) * PROFIT_RATES.twitchBit : 0;
    case 'sub':
    case 'resub':
      return subRate;
    case 'gift_sub':
      return event.quantity * subRate;
    case 'sub_gift_received':
    case 'follow':
    case 'raid':
    case 'reward':
    case 'like':
    case 'share':
    case 'join':
    case 'clip':
    case 'live':
    case 'stream_online':
    case 'stream_offline':
    case 'ad_break':
    case 'moderation':
    case 'other':
      return 0;
  }
}

/** What somebody gave over all streams, in US dollars. */
export const worthOf = (viewer: ViewerStats) =>
  viewer.tipsTotal +
  viewer.superchatsTotal +
  viewer.coinsTotal * PROFIT_RATES.tiktokDiamond +
  viewer.bitsTotal * PROFIT_RATES.twitchBit +
  (viewer.subs + viewer.giftSubsTotal) * (SUB_RATES[viewer.platform] ?? 0);

/** All that rows add up to. */
export const noCounts = () => ({
  /** What viewers did beside writing, each once. */
  events: 0,
  chats: 0,
  textChars: 0,
  /** Like events, and the hearts in them. */
  likes: 0,
  likesTotal: 0,
  gifts: 0,
  coins: 0,
  cheers: 0,
  bits: 0,
  subs: 0,
  subMonthsTotal: 0,
  /** Gifts, and the subscriptions in them. */
  giftSubs: 0,
  giftSubsTotal: 0,
  members: 0,
  follows: 0,
  raids: 0,
  raidViewersTotal: 0,
  /** Their values in US dollars, about. */
  tips: 0,
  tipsValue: 0,
  superchats: 0,
  superchatsValue: 0,
  rewards: 0,
  shares: 0,
  joins: 0,
  /** Estimated, in US dollars. */
  profit: 0,
});
export type Counts = ReturnType<typeof noCounts>;

/** The platform's own news, and the other side of a gift that its giver's event has counted. */
const NOT_BY_VIEWERS = new Set<EventClass>([
  ...(['live', 'stream_online', 'stream_offline', 'ad_break', 'moderation'] as const),
  'sub_gift_received',
]);

/** What a logged row adds: nobody else says so. */
export function countRow(counts: Counts, row: MetricsEventRow) {
  // Most rows are one of these three, and worth nothing.
  if (row.t === 'chat') {
    counts.chats++;
    counts.textChars += row.len ?? 0;
    return;
  }
  if (row.t === 'like') {
    counts.events++;
    counts.likes++;
    counts.likesTotal += Math.max(1, toNumber(row.v) || 0);
    return;
  }
  if (row.t === 'join') {
    counts.events++;
    counts.joins++;
    return;
  }
  const event = eventIn(row);
  if (!NOT_BY_VIEWERS.has(event.eventClass)) counts.events++;
  counts.profit += profitOf(event, row.p);
  switch (event.eventClass) {
    case 'virtual_gift':
      counts.gifts++;
      counts.coins += row.coins ?? 0;
      break;
    case 'cheer':
      counts.cheers++;
      counts.bits += event.money?.value ?? 0;
      break;
    case 'sub':
    case 'resub':
      // YouTube's memberships are counted apart, and their anniversaries not at all.
      if (row.t === 'member') counts.members++;
      if (row.t !== 'sub') break;
      counts.subs++;
      counts.subMonthsTotal += event.months;
      break;
    case 'gift_sub':
      counts.giftSubs++;
      counts.giftSubsTotal += event.quantity;
      break;
    case 'raid':
      counts.raids++;
      counts.raidViewersTotal += event.viewers;
      break;
    case 'tip':
      counts.tips++;
      counts.tipsValue += event.money?.usd ?? 0;
      break;
    case 'superchat':
      counts.superchats++;
      counts.superchatsValue += event.money?.usd ?? 0;
      break;
    case 'follow':
      counts.follows++;
      break;
    case 'reward':
      counts.rewards++;
      break;
    case 'share':
      counts.shares++;
  }
}

/** Those of them that somebody keeps. */
export const pickCounts = <Name extends keyof Counts>(counts: Counts, names: readonly Name[]) =>
  Object.fromEntries(names.map(name => [name, counts[name]])) as Pick<Counts, Name>;
