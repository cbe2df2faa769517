import { streamEvent } from '#shared/events.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { strict, truthy, whole } from '#shared/settings/rules.ts';
import { section } from '#shared/settings/schema.ts';
import { DAY_SEC, type StreamTimer } from '#shared/settings/timers.ts';

export type AddTimeRules = StreamTimer['addTime'];

const seconds = (usual: number) => strict(whole(0, DAY_SEC, 0), usual);

/** Seconds that viewers' support adds. Only rules that were sent are kept; the defaults make a new timer's. */
export const readAddTime = section({
  enabled: truthy,
  sub: seconds(60),
  giftSub: seconds(60),
  per100Bits: seconds(30),
  /** For each US dollar. */
  perTip: seconds(30),
  per100Coins: seconds(30),
  follow: seconds(0),
  raid: seconds(0),
});

/** Multiplied first: 29 bits at 100 seconds are 29 seconds, while 0.29 times 100 is a little less. */
const perHundred = (amount: number, rule: number) => Math.floor((amount * rule) / 100);

/** What an event is worth. The other side of a gifted sub adds nothing: the gift has counted already. */
export function secondsFor(message: PlatformEvent, rules: AddTimeRules): number {
  const event = streamEvent(message);
  switch (event.eventClass) {
    case 'sub':
    case 'resub':
      return rules.sub;
    case 'gift_sub':
      return rules.giftSub * event.quantity;
    case 'cheer':
      return perHundred(event.money?.value ?? 0, rules.per100Bits);
    case 'tip':
    case 'superchat':
      return perHundred(Math.round((event.money?.usd ?? 0) * 100), rules.perTip);
    case 'virtual_gift':
      return perHundred(event.money?.value ?? 0, rules.per100Coins);
    case 'follow':
      return rules.follow;
    case 'raid':
      return rules.raid;
    case 'sub_gift_received':
    case 'like':
    case 'share':
    case 'join':
    case 'clip':
    case 'reward':
    case 'live':
    case 'stream_online':
    case 'stream_offline':
    case 'ad_break':
    case 'moderation':
    case 'other':
      return 0;
  }
}
