/**
 * Values that the server's engines write while an editor holds a copy of the settings that it saves back whole. A
 * save keeps the stored ones, unless it names their path in `_ownedEdits` as the streamer's own edit.
 */
export const SERVER_OWNED_PATHS = [
  'sendaroBot.customCommands',
  'nativeTts.userVoices',
  'actions.variables',
  'actions.userVariables',
  'actions.vrchat.authCookie',
  'actions.vrchat.twoFactorAuthCookie',
  'actions.vrchat.userId',
  'actions.vrchat.displayName',
  'integrations.hue.bridgeIp',
  'integrations.hue.username',
  'chatShare.room',
] as const;
export type ServerOwnedPath = (typeof SERVER_OWNED_PATHS)[number];

/**
 * Where engines and the streamer write side by side, and how many steps below the path the entries lie: a command, a
 * viewer's variable. Each entry is edited by itself, so that nobody undoes what the other has just added.
 */
export const ENTRY_DEPTHS: Partial<Record<ServerOwnedPath, number>> = {
  'sendaroBot.customCommands': 1,
  'nativeTts.userVoices': 1,
  'actions.variables': 1,
  'actions.userVariables': 2,
};

/** What the streamer changed: the whole value, or one entry in it. An entry that the save lacks was removed. */
export type OwnedEdit = ServerOwnedPath | readonly [path: ServerOwnedPath, ...entry: string[]];
