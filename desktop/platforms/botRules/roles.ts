import type { ShownMessage } from '#shared/contract/hub.ts';
import { rolesOf } from '#shared/roles.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { Permission } from '#shared/settings/sendaroBot/commands.ts';

export const ROLE_RANK: Readonly<Record<Permission, number>> = {
  everyone: 0,
  follower: 1,
  sub: 2,
  mod: 3,
  broadcaster: 4,
};

export interface RankOptions {
  /** Everybody on Twitch counts as a follower, whatever it says of them. */
  assumeTwitchFollows?: boolean;
}

/** Of a chatter. A VIP counts as a subscriber. */
export function rankOf(message: ShownMessage, { assumeTwitchFollows = true }: RankOptions = {}): number {
  const { broadcaster, moderator, subscriber, follower } = rolesOf(message);
  if (broadcaster) return ROLE_RANK.broadcaster;
  if (moderator) return ROLE_RANK.mod;
  // A VIP badge beside another role adds nothing.
  if (subscriber || toText(message.role).toLowerCase() === 'vip') return ROLE_RANK.sub;
  const follows = follower || (message.platform === 'twitch' && assumeTwitchFollows);
  return follows ? ROLE_RANK.follower : ROLE_RANK.everyone;
}

/** Whatever is no role counts as "everyone". */
export function meetsPermission(message: ShownMessage, permission: unknown, options?: RankOptions) {
  return rankOf(message, options) >= Number(own(ROLE_RANK, toText(permission)) ?? 0);
}
