/** Values that engines write by themselves. Pages hear of them in a frame of their own. */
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
  'integrations.hue.bridgeId',
  'chatShare.room',
] as const;
export type ServerOwnedPath = (typeof SERVER_OWNED_PATHS)[number];
