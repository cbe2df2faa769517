/*
 * Holds what teammates may do and the rules for combining it. A role stands for a preset list; a
 * person's own list, where there is one, takes its place. Lists that are worked out here pass
 * through `inOrder`, which gives them one order and drops repeats and unknown ids, while titles
 * and roles from outside are accepted as any text and fall back to something that can be shown.
 */
import { msg } from '#shared/msg.ts';
import { t } from '../../../i18n/index.ts';

export type Role = 'mod' | 'producer';

/** What a teammate may do, in the order in which it is shown and kept. */
export const PERMISSION_LABELS = {
  chatRead: [msg('Read chat'), msg("See every platform's chat in Sendaro")],
  chatMod: [
    msg('Chat and moderate'),
    msg(
      'Reply, delete messages, time out and ban, from their own Twitch, YouTube or Kick. Polls and predictions too',
    ),
  ],
  bot: [msg('Bot commands and timers'), msg('Change what the bot says and when')],
  botSwitch: [msg('Turn the bot on or off'), msg('Switch the whole bot off and back on')],
  info: [msg('Title and category'), msg("Change the stream's title and category")],
  live: [msg('Go live and end'), msg('Start sending to the platforms and end the stream')],
  brb: [msg('BRB and disconnect protection'), msg('The BRB screen and what viewers see if the stream drops')],
  platforms: [
    msg('Platforms on or off'),
    msg('Turn saved platforms on or off for a stream (never add or remove one)'),
  ],
  videos: [msg('Stream a video'), msg('Upload videos, play them and change the schedule')],
} as const satisfies Record<string, readonly [title: string, description: string]>;

export type Permission = keyof typeof PERMISSION_LABELS;
/**
 * Follows the order of the keys above, so moving a label there also moves it in each list that
 * `inOrder` returns.
 */
export const TEAM_PERMISSIONS = Object.keys(PERMISSION_LABELS) as Permission[];

/** Also of one that a newer service may know. */
export const permissionTitle = (id: string) =>
  Object.hasOwn(PERMISSION_LABELS, id) ? t(PERMISSION_LABELS[id as Permission][0]) : id;

/** Known ones only, each once. */
export const inOrder = (permissions: readonly string[]) =>
  TEAM_PERMISSIONS.filter(id => permissions.includes(id));

/**
 * A producer has the very list of all permissions, so a new label above is theirs at once; a
 * moderator gets it only when it is added here.
 */
export const ROLE_PERMISSIONS: Record<Role, readonly Permission[]> = {
  mod: ['chatRead', 'chatMod', 'bot', 'info'],
  producer: TEAM_PERMISSIONS,
};
export const ROLE_LABELS: Record<Role, readonly [title: string, description: string]> = {
  mod: [msg('Moderator'), msg('Chat, the bot, title and category')],
  producer: [msg('Producer'), msg('All of that, plus running the stream')],
};

/** Roles come from the service, which may know more of them. */
const known = (role: unknown): Role => (role === 'producer' ? 'producer' : 'mod');
/**
 * A role that isn't known reads as Moderator, the one with fewer permissions.
 */
export const roleLabel = (role: unknown) => t(ROLE_LABELS[known(role)][0]);

interface Entitled {
  role?: string;
  perms?: readonly string[] | null;
  custom?: boolean;
}

export const roleText = ({ role, custom }: Entitled) =>
  custom ? t('{role} (custom)', { role: roleLabel(role) }) : roleLabel(role);

/**
 * An own list wins even when it is empty: `perms: []` allows nothing, while null or no list at all
 * gives the role's preset. `{}` therefore has the four permissions of a moderator.
 */
export const effectivePermissions = ({ role, perms }: Entitled): readonly Permission[] =>
  Array.isArray(perms) ? inOrder(perms) : ROLE_PERMISSIONS[known(role)];

export function isCustomPermissions(role: unknown, permissions: readonly string[]) {
  const preset: readonly string[] = ROLE_PERMISSIONS[known(role)];
  // Order doesn't count. Equal length and no foreign id mean the same set only as long as no id is
  // in `permissions` twice.
  return permissions.length !== preset.length || permissions.some(id => !preset.includes(id));
}

/** What an invite offers, in words: "Moderator (custom)". */
export const offeredRole = ({ role, perms }: Entitled) =>
  roleText({ role, custom: Array.isArray(perms) && isCustomPermissions(role, perms) });

/** Null for a change that would leave nothing. Nobody moderates a chat that they can't read. */
export function flipPermission(permissions: readonly string[], id: Permission, on: boolean) {
  // A copy, so the caller's list stays as it was.
  const next = new Set(permissions);
  if (on) next.add(id);
  else next.delete(id);
  // These two keep chatMod from being without chatRead, from either side. Turning chatMod on for
  // ['info'] adds both, and `inOrder` then gives ['chatRead', 'chatMod', 'info'].
  if (id === 'chatRead' && !on) next.delete('chatMod');
  if (id === 'chatMod' && on) next.add('chatRead');
  const left = inOrder([...next]);
  return left.length > 0 ? left : null;
}
