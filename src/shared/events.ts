import type { MoneyAmount, PlatformEvent } from './records.ts';
import { toText } from './settings/rules.ts';

type Kind<Class extends string, Amounts = unknown> = Class extends string
  ? { eventClass: Class } & Amounts
  : never;

/** Of a subscription on Twitch; 0 where there are none. */
export type Tier = 0 | 1 | 2 | 3;

/**
 * What happened on a stream, whatever its platform calls it. Whoever cares switches over `eventClass`: a kind that is
 * added here compiles once all of them know it. Sums are null where nobody told one.
 */
export type StreamEvent =
  | Kind<'follow' | 'sub_gift_received' | 'reward' | 'share' | 'join' | 'clip'>
  | Kind<'live' | 'stream_online' | 'stream_offline' | 'ad_break' | 'moderation' | 'other'>
  | Kind<'sub' | 'resub', { months: number; tier: Tier }>
  | Kind<'gift_sub' | 'like', { quantity: number }>
  | Kind<'virtual_gift', { quantity: number; money: MoneyAmount | null }>
  | Kind<'cheer' | 'tip' | 'superchat', { money: MoneyAmount | null }>
  | Kind<'raid', { viewers: number }>;
export type EventClass = StreamEvent['eventClass'];

export interface Told extends Pick<PlatformEvent, 'eventClass' | 'quantity'> {
  money?: MoneyAmount | null;
  value?: unknown;
  months?: unknown;
  tier?: unknown;
}
type Read = {
  [Class in EventClass]: (told: Told) => Omit<Extract<StreamEvent, { eventClass: Class }>, 'eventClass'>;
};

const positive = (value: unknown) => Math.max(0, Number(value) || 0);
const plain = () => ({});
const counted = ({ quantity }: Told) => ({ quantity: Math.max(1, positive(quantity)) });
const paid = ({ money }: Told) => ({ money: money ?? null });
/** Kick and older records have them in their value alone: "14 mo", "T1". */
const subscribed = ({ months, tier, value }: Told) => ({
  months: positive(months) || positive(/^(\d+)\s*mo/i.exec(toText(value))?.[1]),
  tier: Number(
    (/^([123])000$/.exec(toText(tier)) ?? /^T(?:ier )?([123])$/i.exec(toText(value)))?.[1] ?? 0,
  ) as Tier,
});

const READ: Read = {
  follow: plain,
  sub: subscribed,
  resub: subscribed,
  sub_gift_received: plain,
  reward: plain,
  share: plain,
  join: plain,
  clip: plain,
  live: plain,
  stream_online: plain,
  stream_offline: plain,
  ad_break: plain,
  moderation: plain,
  other: plain,
  gift_sub: counted,
  like: counted,
  virtual_gift: told => ({ ...counted(told), ...paid(told) }),
  cheer: paid,
  tip: paid,
  superchat: paid,
  // Outside programs may write "1,240 viewers".
  raid: ({ value }) => ({
    viewers: positive(/\d[\d.,]*/.exec(String(value ?? ''))?.[0].replace(/\D/g, '')),
  }),
};

const isKnown = (eventClass: string): eventClass is EventClass => Object.hasOwn(READ, eventClass);

/** Of a record that has passed the hub. What only one platform knows is "other". */
export function streamEvent(told: Told): StreamEvent {
  const { eventClass = '' } = told;
  const known = isKnown(eventClass) ? eventClass : 'other';
  return { eventClass: known, ...READ[known](told) } as StreamEvent;
}

/** Both together; null where they can't be added up. */
export const addMoney = (one: MoneyAmount, other: MoneyAmount): MoneyAmount | null =>
  one.unit === other.unit && one.currency === other.currency
    ? { ...one, value: one.value + other.value, usd: one.usd + other.usd }
    : null;
