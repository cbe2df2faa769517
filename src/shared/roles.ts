/** Who a chatter is to the channel, read in one place for all who ask. */
import { own, toText } from './settings/rules.ts';

/** What a message tells of its writer; any of it may be missing. */
interface Writer {
  platform?: unknown;
  role?: unknown;
  badges?: unknown;
  isBroadcaster?: unknown;
  isModerator?: unknown;
  isMod?: unknown;
  isVip?: unknown;
  isSubscriber?: unknown;
  isSub?: unknown;
  isMember?: unknown;
  isFollower?: unknown;
}

export interface Roles {
  broadcaster: boolean;
  /** The broadcaster too. No other role holds one below it. */
  moderator: boolean;
  vip: boolean;
  /** Or a member, where a platform calls them so. */
  subscriber: boolean;
  /** Null where nobody knows. What that allows is for each feature to say. */
  follower: boolean | null;
}

/** Their chats say of everybody who writes whether they follow; the others tell who follows now, or nothing. */
const TELLS_FOLLOWERS: readonly unknown[] = ['twitch', 'tiktok'];
export const tellsFollowers = (platform: unknown) => TELLS_FOLLOWERS.includes(platform);

export function rolesOf(message: Writer): Roles {
  const { platform, badges, isFollower } = message;
  const role = toText(message.role).toLowerCase();
  const has = (badge: string) => Boolean(own(badges, badge));
  const broadcaster = role === 'broadcaster' || Boolean(message.isBroadcaster) || has('broadcaster');
  // Twitch's lead moderators wear no other badge of a moderator.
  const hasModBadge = has('moderator') || has('lead_moderator');
  const isModerator = Boolean(message.isModerator || message.isMod) || hasModBadge;
  const isSubscriber = Boolean(message.isSubscriber || message.isSub || message.isMember);
  const isKnown = tellsFollowers(platform) && isFollower !== undefined;
  return {
    broadcaster,
    moderator: broadcaster || role === 'mod' || isModerator,
    vip: role === 'vip' || Boolean(message.isVip),
    subscriber: role === 'sub' || role === 'member' || isSubscriber || has('subscriber'),
    follower: Boolean(isFollower) || (isKnown ? false : null),
  };
}
