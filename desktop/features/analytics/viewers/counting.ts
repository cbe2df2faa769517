/*
 * Turns rows of the event log into running totals. The caller starts with noCounts and hands the
 * same object to countRow for each row, which adds to it in place; profitOf puts a dollar value on
 * the event read from the row.
 */
import type { EventCounts, MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import type { StreamEvent } from '#shared/events.ts';
import { eventIn } from './rowEvent.ts';

/** US dollars: what the streamer gets of it, roughly. */
const PROFIT_RATES = { tiktokDiamond: 0.005, twitchBit: 0.01, twitchSub: 2.5, twitchGiftSub: 2.5 };

/** What an event brought, in US dollars. */
export function profitOf(event: StreamEvent, platform: string): number {
  const onTwitch = platform === 'twitch';
  switch (event.eventClass) {
    case 'tip':
      return event.money?.usd ?? 0;
    case 'virtual_gift':
      // 200 coins bring 1 dollar; a gift priced in any other unit adds nothing.
      return event.money?.unit === 'coins' ? event.money.value * PROFIT_RATES.tiktokDiamond : 0;
    case 'cheer':
      return onTwitch ? (event.money?.value ?? 0) * PROFIT_RATES.twitchBit : 0;
    case 'sub':
    case 'resub':
      return onTwitch ? PROFIT_RATES.twitchSub : 0;
    case 'gift_sub':
      // Five gifted subscriptions bring 5 × 2.5 = 12.5 dollars.
      return onTwitch ? event.quantity * PROFIT_RATES.twitchGiftSub : 0;
    // Nobody knows what YouTube keeps of them.
    case 'superchat':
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

/**
 * A new object on each call, since countRow changes what it is given and shared counts would run
 * together.
 */
export const noCounts = (): EventCounts => ({
  chats: 0,
  likes: 0,
  gifts: 0,
  coins: 0,
  bits: 0,
  subs: 0,
  giftSubs: 0,
  tips: 0,
  tipsValue: 0,
  follows: 0,
  rewards: 0,
  raids: 0,
  shares: 0,
  joins: 0,
  profit: 0,
});

/** Of these types each row counts one, and nothing else. */
const SINGLE = new Map<
  string | undefined,
  'chats' | 'likes' | 'subs' | 'follows' | 'rewards' | 'raids' | 'shares' | 'joins'
>([
  ['chat', 'chats'],
  ['like', 'likes'],
  ['sub', 'subs'],
  ['follow', 'follows'],
  ['reward', 'rewards'],
  ['raid', 'raids'],
  ['share', 'shares'],
  ['join', 'joins'],
]);

/** Most rows, and worth nothing. */
const PLAIN = new Set<string | undefined>(['chat', 'like', 'join']);

export function countRow(counts: EventCounts, row: MetricsEventRow) {
  const single = SINGLE.get(row.t);
  if (single) counts[single]++;
  // Leaves before the event is built, which spares that work for these rows. A sub or a follow
  // goes on, because it may have a profit: a Twitch sub adds one to subs here and 2.5 dollars
  // below.
  if (PLAIN.has(row.t)) return;
  const event = eventIn(row);
  counts.profit += profitOf(event, row.p);
  switch (event.eventClass) {
    case 'virtual_gift':
      counts.gifts++;
      counts.coins += row.coins ?? 0;
      break;
    case 'cheer':
      counts.bits += event.money?.value ?? 0;
      break;
    case 'gift_sub':
      counts.giftSubs += event.quantity;
      break;
    case 'tip':
      counts.tips++;
      // A tip without a dollar value still counts as a tip, but adds nothing to the sum.
      counts.tipsValue += event.money?.usd ?? 0;
  }
}
