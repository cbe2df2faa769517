import { rolesOf } from '#shared/roles.ts';
import { toText } from '#shared/settings/rules.ts';
import { loginKey } from '../../platforms/botRules/index.ts';
import type { Happening } from './run.ts';

const lower = (value: unknown) => toText(value).trim().toLowerCase();

/** Each tier holds those below it, but a moderator is no VIP and no subscriber. */
export function tiersOf(message: Happening) {
  const { broadcaster, moderator: mod, vip, subscriber, follower } = rolesOf(message);
  const sub = subscriber || vip || broadcaster;
  return { broadcaster, mod, vip, sub, follower: Boolean(follower) || sub || mod };
}

export function meetsPermission(permission: unknown, message: Happening): boolean {
  const { broadcaster, mod, vip, sub, follower } = tiersOf(message);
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
