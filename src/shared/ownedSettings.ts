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
  'integrations.hue.bridgeIp',
  'integrations.hue.username',
  'chatShare.room',
] as const;
export type ServerOwnedPath = (typeof SERVER_OWNED_PATHS)[number];
