/**
 * The bot's pure rules. They use no settings, files or network: each piece of state is made and kept by the caller,
 * who also hands in the clock.
 */

export * from '#shared/commandWords.ts';
export * from './autoMod.ts';
export * from './capitals.ts';
export * from './commandsPage.ts';
export * from './cooldowns.ts';
export * from './duration.ts';
export * from './filters.ts';
export * from './fitLine.ts';
export * from './fitReply.ts';
export * from './knownBots.ts';
export * from './links.ts';
export * from './loginKey.ts';
export * from './modState.ts';
export * from './roles.ts';
export * from './templates.ts';
export * from './timerRules.ts';
export * from './typedFaces.ts';
