import { rolesOf } from '#shared/roles.ts';
import { toText } from '#shared/settings/rules.ts';
import { loginKey, viewerList } from '#shared/viewerNames.ts';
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
export function isListed(list: unknown, message: Happening): boolean {
  if (lower(list) === 'any') return true;
  const names = toText(list)
    .split(/[,\r\n]/)
    .filter(name => loginKey(name));
  return names.length === 0 || viewerList(names)(message);
}
