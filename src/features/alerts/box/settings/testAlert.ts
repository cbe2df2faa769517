import { ALERT_PLATFORMS, type AlertType, ANY, canSend } from '#shared/alertRules.ts';
import type { EventClass } from '#shared/events.ts';
import { verbatim } from '#shared/msg.ts';
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { MoneyAmount, PlatformEvent } from '#shared/records.ts';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { clamp, own } from '#shared/settings/rules.ts';
import { SAMPLE_USER, SAMPLE_WORDS } from '../sample.ts';
import { typeFor } from './variants.ts';

const GIFT = verbatim('Pixel Heart');

const USUAL_AMOUNTS: Partial<Record<string, number>> = {
  raid: 38,
  gift: 1,
  gift_sub: 5,
  cheer: 500,
  tip: 10,
  superchat: 10,
};

/** The page's own preview gets no amounts from the app. */
const paid = (value: number, unit: MoneyAmount['unit'], usd = value): MoneyAmount => ({
  value,
  unit,
  currency: unit === 'currency' ? 'USD' : null,
  usd,
});

/** Just as the platforms and tip services send them: what a test shows must show on stream too. */
const SENT: Partial<Record<string, (amount: number) => Partial<PlatformEvent>>> = {
  raid: viewers => ({ value: String(viewers) }),
  gift: coins => ({ giftName: GIFT, coins, value: `1x ${GIFT}`, money: paid(coins, 'coins', coins / 70) }),
  gift_sub: subs => ({ type: 'gift', value: `${subs}x`, quantity: subs }),
  cheer: bits => ({ value: String(bits), bits, money: paid(bits, 'bits', bits / 100) }),
  tip: amount => ({
    type: 'kofi_tip',
    amount,
    value: verbatim(`${amount.toFixed(2)} USD`),
    money: paid(amount, 'currency'),
  }),
  superchat: money => ({
    amountMicros: money * 1_000_000,
    currency: 'USD',
    value: `$${money.toFixed(2)}`,
    money: paid(money, 'currency'),
  }),
};
const WITH_WORDS = ['tip', 'cheer', 'superchat'];
const CLASSES: Record<AlertType, EventClass> = {
  follow: 'follow',
  sub: 'sub',
  member: 'sub',
  gift: 'virtual_gift',
  gift_sub: 'gift_sub',
  cheer: 'cheer',
  tip: 'tip',
  superchat: 'superchat',
  raid: 'raid',
};

export interface TestChoice {
  platform: string;
  type: string;
  user: string;
}

/** On a platform that the streamer has connected, where there is one. */
export function firstTest(connected: readonly string[]): TestChoice {
  const platform = ALERT_PLATFORMS.find(id => connected.includes(id)) ?? 'kick';
  return { platform, type: typeFor([platform], 'follow'), user: SAMPLE_USER };
}

/** An event like those that the edited rule is for, or else the one that was picked. */
export function sampleEvent({ platform, type, user }: TestChoice, rule?: AlertVariant): PlatformEvent {
  const platforms = rule?.platforms ?? [platform];
  const kind = rule && rule.eventType !== ANY ? rule.eventType : typeFor(platforms, type);
  const senders = platforms.includes(ANY) ? [platform, ...ALERT_PLATFORMS] : platforms;
  // A cheer from Kick would alert nobody, however well the rule is made.
  const from = senders.find(id => canSend(id, kind)) ?? platform;
  // As much as the rule asks for, or it would not be the one that plays.
  const { minAmount = 0, maxAmount = 0 } = rule ?? {};
  const amount = clamp(USUAL_AMOUNTS[kind] ?? 0, minAmount, maxAmount || Number.POSITIVE_INFINITY);
  const now = Date.now();
  return {
    kind: 'event',
    type: kind,
    eventClass: own(CLASSES, kind) as EventClass | undefined,
    platform: from as PlatformId,
    user: user.trim() || SAMPLE_USER,
    ...SENT[kind]?.(amount),
    ...(kind === 'gift' && from === 'youtube' && { type: 'virtual_gift' }),
    ...(kind === 'tip' && from !== 'kofi' && { type: 'tip' }),
    text: WITH_WORDS.includes(kind) ? SAMPLE_WORDS : undefined,
    timestamp: now,
    id: `alertbox-test-${now}`,
  };
}
