import { TIER_NAMES, valueWords } from '#shared/amountWords.ts';
import { dollars } from '#shared/dollars.ts';
import { eventSentence, eventVerb } from '#shared/eventWords.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { formatNumber, pageWords, t, tp } from '../../../i18n/index.ts';
import type { GiftEvent, GiftType } from './cards.ts';

const WITH_AMOUNT_BESIDE: readonly GiftType[] = ['sub', 'superchat', 'kofi_tip'];

/** What the viewer did, to be read after the name. The card itself counts how often. */
export function giftActionText(given: GiftEvent) {
  const event = { ...given, quantity: undefined };
  if (!WITH_AMOUNT_BESIDE.includes(event.type)) return eventSentence(event, pageWords);
  const amount = valueWords(event, pageWords);
  return [eventVerb(event.type, event, pageWords), amount].filter(Boolean).join(' · ');
}

/** What viewers roughly pay. */
const DOLLARS_PER_COIN = 0.01429;
const TIERS = new Map([
  ['1000', { name: TIER_NAMES[0], price: 4.99 }],
  ['2000', { name: TIER_NAMES[1], price: 9.99 }],
  ['3000', { name: TIER_NAMES[2], price: 24.99 }],
]);

const about = (worth: number) => ` · ~${formatNumber(worth, dollars(worth < 10 ? 2 : 0))}`;
const countOf = (value: unknown) => Math.max(0, toNumber(value) || 0);

type Valued = Pick<GiftEvent, 'type' | 'platform' | 'tier' | 'diamondCount' | 'money'>;

/** What an event was worth, for a card that counts so many of them. Empty where nobody knows. */
export function giftValueLine(event: Valued, count: number): string {
  const { type, platform, tier, money } = event;
  if (platform === 'tiktok' && type === 'gift') {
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
    return money ? tp(money.value, '{count} bit', '{count} bits') + about(money.usd) : '';
  }
  const plan = TIERS.get(String(tier));
  if (!plan || !['sub', 'gift', 'gift_sub'].includes(type)) return '';
  if (type === 'sub' && count === 1) return t(plan.name) + about(plan.price);
  return `${formatNumber(count)} × ${t(plan.name)}${about(count * plan.price)}`;
}
