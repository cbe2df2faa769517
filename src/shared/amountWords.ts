import { dollars } from './dollars.ts';
import { streamEvent, type Told } from './events.ts';
import { msg } from './msg.ts';
import type { Translate, TranslateCount } from './platforms/capabilities.ts';
import { toText } from './settings/rules.ts';

/** The reader's language, as `src/i18n` offers it. */
export interface Words {
  t: Translate;
  tp: TranslateCount;
  formatNumber(value: number, options?: Intl.NumberFormatOptions): string;
}

interface Money {
  value: number;
  unit: string;
  currency?: string | null;
}

export interface Given extends Omit<Told, 'money'> {
  /** Older ones never had their worth in dollars. */
  money?: Money | null;
  giftName?: unknown;
}

export const TIER_NAMES = [msg('Tier 1'), msg('Tier 2'), msg('Tier 3')] as const;

/** What was paid, as it was given. */
export function moneyWords(money: Money | null | undefined, { tp, formatNumber }: Words) {
  const value = Number(money?.value);
  if (!money || !(value > 0)) return '';
  if (money.unit === 'bits') return tp(value, '{count} bit', '{count} bits');
  if (money.unit === 'coins') return tp(value, '{count} coin', '{count} coins');
  if (money.unit === 'jewels') return tp(value, '{count} Jewel', '{count} Jewels');
  const currency = money.currency || 'USD';
  if (currency === 'USD') return formatNumber(value, dollars(2));
  // Tip services send what they like here, and the formatter throws on anything but three letters.
  if (!/^[a-z]{3}$/i.test(currency)) return `${formatNumber(value)} ${currency}`;
  return formatNumber(value, { style: 'currency', currency });
}

/**
 * How much an event brought: "14 months", "Tier 1", "5x", "€5.00", "1,500 bits", "1,240 viewers" or "2x Rose". What is no
 * amount, such as a reward's title, stays as it came.
 */
export function valueWords(given: Given, words: Words): string {
  const { t, tp, formatNumber } = words;
  const event = streamEvent(given as Told);
  const text = toText(given.value);
  switch (event.eventClass) {
    case 'sub':
    case 'resub':
      if (event.months > 0) return tp(event.months, '{count} month', '{count} months');
      return event.tier ? t(TIER_NAMES[event.tier - 1]!) : text;
    case 'gift_sub':
      return t('{count}x', { count: formatNumber(event.quantity) });
    case 'virtual_gift': {
      const gift = toText(given.giftName);
      if (!gift || event.quantity === 1) return gift || text;
      return t('{count}x {gift}', { count: formatNumber(event.quantity), gift });
    }
    case 'cheer':
    case 'tip':
    case 'superchat':
      return moneyWords(event.money, words) || text;
    case 'raid':
      if (event.viewers > 0) return tp(event.viewers, '{count} viewer', '{count} viewers');
      return text === '0' ? '' : text;
    case 'ad_break':
      return Number(text) > 0 ? t('{seconds}s', { seconds: text }) : '';
    default:
      return text;
  }
}

/** The same for the streamer's own texts: they write "{value} bits" and "{value} viewers" themselves. */
export const valueInText = (given: Given, words: Words): string =>
  ['cheer', 'raid', 'ad_break'].includes(toText(given.eventClass))
    ? toText(given.value)
    : valueWords(given, words);
