import type { EventCounts, MetricsEventRow } from '#shared/contract/viewerMetrics.ts';
import { toText } from '#shared/settings/rules.ts';

/** US dollars: what the streamer gets of it, roughly. */
const PROFIT_RATES = { tiktokDiamond: 0.005, twitchBit: 0.01, twitchSub: 2.5, twitchGiftSub: 2.5 };

/** The number in "$5.00", whatever the currency; 0 where there is none. */
export const tipAmount = (value: unknown) => Number(toText(value).replace(/[^\d.]/g, '')) || 0;

/** 5 in "5x"; 0 where there is none. */
export const firstNumber = (value: unknown) => Number(/\d+/.exec(toText(value))?.[0] ?? 0);

/** Subscriptions given at once. */
export const giftedSubs = (value: unknown) => firstNumber(value) || 1;

/** What a row brought, in US dollars. */
export function profitForEvent({ t, p, v, coins = 0, bits = 0 }: MetricsEventRow): number {
  if (t === 'chat' || t === 'like') return 0;
  if (t === 'tip') return tipAmount(v);
  if (p === 'tiktok') return t === 'gift' ? coins * PROFIT_RATES.tiktokDiamond : 0;
  if (p !== 'twitch') return 0;
  if (t === 'cheer') return bits * PROFIT_RATES.twitchBit;
  if (t === 'sub') return PROFIT_RATES.twitchSub;
  return t === 'gift_sub' ? giftedSubs(v) * PROFIT_RATES.twitchGiftSub : 0;
}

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

export function countRow(counts: EventCounts, row: MetricsEventRow) {
  const { t, v, coins = 0, bits = 0 } = row;
  const single = SINGLE.get(t);
  if (single) counts[single]++;
  else if (t === 'gift') {
    counts.gifts++;
    counts.coins += coins;
  } else if (t === 'cheer') counts.bits += bits;
  else if (t === 'gift_sub') counts.giftSubs += giftedSubs(v);
  else if (t === 'tip') {
    counts.tips++;
    counts.tipsValue += tipAmount(v);
  }
  counts.profit += profitForEvent(row);
}
