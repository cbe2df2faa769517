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

/** The service's own bot, which posts for streamers who gave the app no account of their own. */
export const SHARED_BOT_LOGIN = 'sendarogg';
export const KNOWN_BOT_LOGINS: ReadonlySet<string> = new Set([
  SHARED_BOT_LOGIN,
  'nightbot',
  'streamelements',
  'streamlabs',
  'moobot',
  'fossabot',
  'wizebot',
  'sery_bot',
  'blerp',
  'soundalerts',
  'tangiabot',
  'kofistreambot',
  'own3d',
]);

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

/** The account that the streamer lent the bot, where it has one. */
export interface BotNames {
  botLogin?: string;
  botUsername?: string;
}

const namesOf = ({ userName, user, login, displayName }: ShownMessage) =>
  [userName, user, login, displayName].map(name => toText(name).trim().toLowerCase()).filter(Boolean);

/** The line of an account through which the app itself posts. */
export function isOwnBot(message: ShownMessage, { botLogin, botUsername }: BotNames = {}) {
  const lent = toText(botLogin || botUsername)
    .trim()
    .toLowerCase();
  return namesOf(message).some(name => name === SHARED_BOT_LOGIN || name === lent);
}

/** The line of a bot, this app's or another: it is never moderated, and nobody counts it as chat. */
export const isExemptBot = (message: ShownMessage, names?: BotNames) =>
  namesOf(message).some(name => KNOWN_BOT_LOGINS.has(name)) || isOwnBot(message, names);
