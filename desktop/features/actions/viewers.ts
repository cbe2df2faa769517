import { toText } from '#shared/settings/rules.ts';
import { loginKey } from '../../platforms/botRules/index.ts';
import type { Happening } from './run.ts';

const lower = (value: unknown) => toText(value).trim().toLowerCase();

/** Each role holds those below it, but a moderator is no VIP and no subscriber. */
export function rolesOf({ role, isModerator, isVip, isSubscriber, isFollower }: Happening) {
  const named = lower(role);
  const broadcaster = named === 'broadcaster';
  const mod = Boolean(isModerator) || named === 'mod' || broadcaster;
  const vip = Boolean(isVip) || named === 'vip';
  const sub = Boolean(isSubscriber) || named === 'sub' || vip || broadcaster;
  return { broadcaster, mod, vip, sub, follower: Boolean(isFollower) || sub || mod };
}

export function meetsPermission(permission: unknown, message: Happening): boolean {
  const { broadcaster, mod, vip, sub, follower } = rolesOf(message);
  switch (lower(permission)) {
    case 'broadcaster':
      return broadcaster;
    case 'mods':
      return mod;
    case 'vips':
      return vip || mod;
    case 'subs':
      return sub;
    case 'followers':
      return follower;
    default:
      return true;
  }
}

/** `list` names viewers by commas or lines; empty or "any" lets everybody through. */
export function isListed(list: unknown, { user, userName, uniqueId }: Happening): boolean {
  if (lower(list) === 'any') return true;
  const names = lower(list)
    .split(/[,\r\n]/)
    .map(loginKey)
    .filter(Boolean);
  return names.length === 0 || [user, userName, uniqueId].some(name => names.includes(loginKey(name)));
}
