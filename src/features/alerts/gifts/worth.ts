/*
 * Turns an event and the count of its card into a line such as "5 × Tier 1 · ~$25". The platform
 * and type choose the source of the worth: coins, Jewels, bits or the price of a tier. Whatever
 * fits none of these gives an empty string.
 */
import { dollars } from '#shared/dollars.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { formatNumber, msg, t, tp } from '../../../i18n/index.ts';
import type { GiftEvent } from './cards.ts';

/** What viewers roughly pay. */
const DOLLARS_PER_COIN = 0.01429;
/**
 * Names stay untranslated here and go through t when the line is made.
 */
const TIERS = new Map([
  ['1000', { name: msg('Tier 1'), price: 4.99 }],
  ['2000', { name: msg('Tier 2'), price: 9.99 }],
  ['3000', { name: msg('Tier 3'), price: 24.99 }],
]);

/**
 * Cents only below ten dollars: 0.17 stays "~$0.17", while 24.95 becomes "~$25".
 */
const about = (worth: number) => ` · ~${formatNumber(worth, dollars(worth < 10 ? 2 : 0))}`;
/**
 * Missing, unreadable or negative numbers count as 0.
 */
const countOf = (value: unknown) => Math.max(0, toNumber(value) || 0);

type Valued = Pick<GiftEvent, 'type' | 'platform' | 'tier' | 'diamondCount' | 'money'>;

/** What an event was worth, for a card that counts so many of them. Empty where nobody knows. */
export function giftValueLine(event: Valued, count: number): string {
  const { type, platform, tier, money } = event;
  if (platform === 'tiktok' && type === 'gift') {
    // A count below 1 is taken as 1. One coin times 12 roses is 12 coins, about 12 × 0.01429 =
    // $0.17.
    const coins = countOf(event.diamondCount) * Math.max(1, count);
    return coins ? tp(coins, '{count} coin', '{count} coins') + about(coins * DOLLARS_PER_COIN) : '';
  }
  if (platform === 'youtube' && type === 'gift') {
    // Nobody knows what a Jewel is in dollars.
    const jewels = money?.value;
    return jewels ? tp(jewels, '{count} Jewel', '{count} Jewels') : '';
  }
  if (platform !== 'twitch') return '';
  if (type === 'cheer') {
    // The money is already the sum of the card's cheers, so it isn't multiplied by the count.
    return money ? tp(money.value, '{count} bit', '{count} bits') + about(money.usd) : '';
  }
  // The tier may come as text or number. A missing one finds no plan and leaves the line empty.
  const plan = TIERS.get(String(tier));
  if (!plan || !['sub', 'gift', 'gift_sub'].includes(type)) return '';
  if (type === 'sub' && count === 1) return t(plan.name) + about(plan.price);
  // Five gifted subs of Tier 1 are 5 × 4.99 = 24.95.
  return `${formatNumber(count)} × ${t(plan.name)}${about(count * plan.price)}`;
}
