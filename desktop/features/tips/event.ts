import type { PlatformEvent } from '#shared/records.ts';
import { asText, toText } from '#shared/settings/rules.ts';
import { amountOf, type Tip } from '../../connectors/tipSockets/index.ts';

/** Payers write there what they like; a name is one line. */
const userOf = (name: unknown) => asText(64, 'Anonymous')(toText(name).replace(/\s+/g, ' ').trim());
const messageOf = asText(500);
const currencyOf = asText(10, 'USD');

/** The sum as a number, and its currency in upper case. */
export const moneyOf = ({ amount, currency }: Tip) => ({
  amount: amountOf(amount),
  currency: currencyOf(currency).toUpperCase(),
});

/** Tips of every service are one kind of event, which goals, alerts and labels know from Ko-fi. */
export function tipEvent(tip: Tip, more: Partial<PlatformEvent> = {}): PlatformEvent {
  const { amount, currency } = moneyOf(tip);
  return {
    kind: 'event',
    platform: 'kofi',
    type: 'kofi_tip',
    user: userOf(tip.user),
    value: `${amount.toFixed(2)} ${currency}`,
    text: messageOf(tip.message),
    timestamp: Date.now(),
    ...more,
  };
}
