import type { PlatformEvent } from '#shared/records.ts';
import type { Goal } from '#shared/settings/goals.ts';
import { toNumber, toText } from '#shared/settings/rules.ts';

const number = (value: unknown) => toNumber(value) || 0;
const atLeastOne = (value: unknown) => Math.max(1, number(value));

/** The face value, whatever the currency: "5.00 USD" counts 5. */
function donated({ type, value, amountMicros, money }: PlatformEvent): number {
  // Of a platform itself, such as Facebook's Stars and Kick's Kicks.
  if (type === 'tip') return money?.unit === 'currency' ? money.value : 0;
  if (type === 'kofi_tip') return number(toText(value).replace(/[^\d.]/g, ''));
  return type === 'superchat' ? number(amountMicros) / 1_000_000 : 0;
}

/**
 * What an event of a matching platform adds. Viewers follow the live counts, and custom goals are moved by hand and by
 * the streamer's actions.
 */
const WORTH: Partial<Record<string, (event: PlatformEvent) => number>> = {
  follows: ({ type }) => (type === 'follow' ? 1 : 0),
  subs: event => (event.eventClass === 'sub' || event.eventClass === 'resub' ? 1 : WORTH.gift_subs!(event)),
  gift_subs: ({ eventClass, quantity }) => (eventClass === 'gift_sub' ? atLeastOne(quantity) : 0),
  bits: ({ type, value }) => (type === 'cheer' ? number(value) : 0),
  donations: donated,
  tiktok_coins: ({ eventClass, coins }) => (eventClass === 'virtual_gift' ? number(coins) : 0),
  likes: ({ type, value }) => (type === 'like' ? atLeastOne(value) : 0),
  shares: ({ type }) => (type === 'share' ? 1 : 0),
  channel_points: ({ type, rewardCost }) =>
    type === 'reward' || type === 'redeem' ? atLeastOne(rewardCost) : 0,
};

const lower = (platform: unknown) => toText(platform).toLowerCase();

/** The one platform that moves the goal, or "any". */
export const platformOf = ({ platform }: Goal) => lower(platform) || 'any';

export function worthOf(event: PlatformEvent, goal: Goal): number {
  const wanted = platformOf(goal);
  if (wanted !== 'any' && wanted !== lower(event.platform)) return 0;
  return WORTH[goal.type]?.(event) ?? 0;
}
