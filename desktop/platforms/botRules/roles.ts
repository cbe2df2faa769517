import type { ShownMessage } from '#shared/contract/hub.ts';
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
  /** Twitch says of no chatter whether they follow, so everybody there counts as a follower. */
  assumeTwitchFollows?: boolean;
}

/** Of a chatter. A VIP counts as a subscriber. */
export function rankOf(message: ShownMessage, { assumeTwitchFollows = true }: RankOptions = {}): number {
  const { isBroadcaster, isModerator, isMod, isSubscriber, isFollower, badges, platform } = message;
  const role = toText(message.role).toLowerCase();
  if (role === 'broadcaster' || isBroadcaster || own(badges, 'broadcaster')) return ROLE_RANK.broadcaster;
  if (role === 'mod' || isModerator || isMod || own(badges, 'moderator')) return ROLE_RANK.mod;
  if (role === 'sub' || role === 'vip' || isSubscriber) return ROLE_RANK.sub;
  const follows = isFollower || (platform === 'twitch' && assumeTwitchFollows);
  return follows ? ROLE_RANK.follower : ROLE_RANK.everyone;
}

/** Whatever is no role counts as "everyone". */
export function meetsPermission(message: ShownMessage, permission: unknown, options?: RankOptions) {
  return rankOf(message, options) >= Number(own(ROLE_RANK, toText(permission)) ?? 0);
}
