import { msg } from '#shared/msg.ts';

/** Who may use the commands, by its name in the settings. */
export const AUDIENCES = new Map([
  ['everyone', msg('Everyone')],
  ['followers', msg('Followers and up')],
  ['subs_mods', msg('Subscribers and moderators')],
  ['mods_only', msg('Moderators only')],
]);
