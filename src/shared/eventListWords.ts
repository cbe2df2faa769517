/*
 * Turns an event into two texts that follow the viewer's name in a list: what they did, and what
 * they paid. `eventWords` picks the sentence by the event's class and leaves gifts, raids and
 * money to the functions above it. Nothing is kept between calls: the reader's language comes in
 * as `words` and is handed down. Numbers are converted and checked first, so a missing or odd one
 * gives a plainer sentence, not "NaN".
 */
import { dollars } from './dollars.ts';
import { msg } from './msg.ts';
import { hasMembers } from './platforms/list.ts';

/** The classes that lists of events can be filtered by, in the order of their switches. */
export const EVENT_FILTERS = [
  { key: 'follow', label: msg('Follows') },
  { key: 'sub', label: msg('Subs and members') },
  { key: 'resub', label: msg('Resubs') },
  { key: 'gift_sub', label: msg('Gifted subs') },
  { key: 'virtual_gift', label: msg('TikTok and YouTube gifts') },
  { key: 'cheer', label: msg('Cheers') },
  { key: 'tip', label: msg('Tips') },
  { key: 'superchat', label: msg('Super Chats') },
  { key: 'raid', label: msg('Raids') },
] as const;

/** The reader's language, as `src/i18n` offers it. */
interface Words {
  t(text: string, values?: Record<string, unknown>): string;
  tp(count: number, one: string, other: string): string;
  formatNumber(value: number, options?: Intl.NumberFormatOptions): string;
}

interface Money {
  value: number;
  unit: string;
  currency?: string | null;
}

interface EventRow {
  eventClass?: string;
  platform?: string;
  quantity?: number | null;
  money?: Money | null;
  detail?: unknown;
  giftName?: unknown;
  value?: unknown;
}

/** What was paid, as it was given. */
export function moneyWords(money: Money | null | undefined, { tp, formatNumber }: Words) {
  const value = Number(money?.value);
  // Missing money, zero, less than zero and text that is no number all end as an empty string. NaN
  // fails `> 0`, whereas a check for `value <= 0` would let it through.
  if (!money || !(value > 0)) return '';
  if (money.unit === 'bits') return tp(value, '{count} bit', '{count} bits');
  if (money.unit === 'coins') return tp(value, '{count} coin', '{count} coins');
  if (money.unit === 'jewels') return tp(value, '{count} Jewel', '{count} Jewels');
  // Whatever unit is left counts as a currency, in US dollars when none is named: 5 then reads
  // "$5.00" in English.
  const currency = money.currency || 'USD';
  if (currency === 'USD') return formatNumber(value, dollars(2));
  // Tip services send what they like here, and the formatter throws on anything but three letters.
  if (!/^[a-z]{3}$/i.test(currency)) return `${formatNumber(value)} ${currency}`;
  return formatNumber(value, { style: 'currency', currency });
}

function giftWords(event: EventRow, count: number, { t }: Words) {
  // An empty `detail` falls through to `giftName`.
  const gift = event.detail || event.giftName;
  if (!gift) return t('sent a gift');
  return count > 1 ? t('sent {count}x {gift}', { count, gift }) : t('sent {gift}', { gift });
}

function raidWords(event: EventRow, { t, tp }: Words) {
  // Unlike with gifts, a `detail` of 0 counts and hides `value`. Without either, the number is NaN
  // and the line just says "raided".
  const viewers = Number(event.detail ?? event.value);
  return viewers > 0 ? tp(viewers, 'raided with {count} viewer', 'raided with {count} viewers') : t('raided');
}

/** The words of a line that reads: viewer, `verb`, `amount`. */
export function eventWords(
  event: EventRow | null | undefined,
  words: Words,
): { verb: string; amount: string } {
  const { t, tp } = words;
  const isMember = hasMembers(event?.platform);
  // Zero, a missing quantity and text that is no number become 1, and negative ones are raised to
  // it, so that no line tells of 0 subs.
  const count = Math.max(1, Number(event?.quantity) || 1);
  const plain = (verb: string) => ({ verb, amount: '' });
  const paid = (verb: string) => ({ verb, amount: moneyWords(event?.money, words) });

  switch (event?.eventClass) {
    case 'follow':
      return plain(t('followed'));
    case 'sub':
      return plain(isMember ? t('became a member') : t('subscribed'));
    case 'resub':
      return plain(isMember ? t('is still a member') : t('resubscribed'));
    case 'gift_sub':
      return plain(tp(count, 'gifted a sub', 'gifted {count} subs'));
    case 'virtual_gift':
      return paid(giftWords(event, count, words));
    case 'cheer':
      // The amount says "bits" once more.
      return paid(t(event.money ? 'cheered [before-amount]' : 'cheered'));
    case 'tip':
      return paid(t('tipped'));
    case 'superchat':
      return paid(t('sent a Super Chat'));
    case 'raid':
      return plain(raidWords(event, words));
    default:
      // A class without words of its own is shown as it came, untranslated.
      return plain(event?.eventClass || t('event'));
  }
}
