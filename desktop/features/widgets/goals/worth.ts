import { streamEvent } from '#shared/events.ts';
import type { PlatformEvent } from '#shared/records.ts';
import type { Goal } from '#shared/settings/goals.ts';
import { isNumber, toNumber, toText } from '#shared/settings/rules.ts';

const channelPoints = ({ rewardCost }: PlatformEvent) => ({
  channel_points: Math.max(1, toNumber(rewardCost) || 0),
});

/**
 * What an event of a matching platform adds. Viewers follow the live counts, and custom goals are moved by hand and by
 * the streamer's actions.
 */
function worthByGoal(message: PlatformEvent): Partial<Record<string, number>> {
  const event = streamEvent(message);
  switch (event.eventClass) {
    case 'follow':
      return { follows: 1 };
    case 'sub':
    case 'resub':
      return { subs: 1 };
    case 'gift_sub':
      return { subs: event.quantity, gift_subs: event.quantity };
    case 'cheer':
      return { bits: event.money?.value };
    case 'tip':
    case 'superchat':
      return { donations: event.money?.usd };
    case 'virtual_gift':
      return event.money?.unit === 'coins' ? { tiktok_coins: event.money.value } : {};
    case 'like':
      return { likes: isNumber(message.newLikes) ? message.newLikes : event.quantity };
    case 'share':
      return { shares: 1 };
    case 'reward':
      return channelPoints(message);
    case 'other':
      // By an outside program.
      return message.type === 'redeem' ? channelPoints(message) : {};
    case 'sub_gift_received':
    case 'raid':
    case 'join':
    case 'clip':
    case 'live':
    case 'stream_online':
    case 'stream_offline':
    case 'ad_break':
    case 'moderation':
      return {};
  }
}

const lower = (platform: unknown) => toText(platform).toLowerCase();

/** The one platform that moves the goal, or "any". */
export const platformOf = ({ platform }: Goal) => lower(platform) || 'any';

export function worthOf(event: PlatformEvent, goal: Goal): number {
  const wanted = platformOf(goal);
  if (wanted !== 'any' && wanted !== lower(event.platform)) return 0;
  return worthByGoal(event)[goal.type] ?? 0;
}
