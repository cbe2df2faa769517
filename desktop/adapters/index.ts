export * from './channels.ts';
export * from './kick.ts';
export * from './tiktok.ts';
export * from './twitchActions/index.ts';
export * from './twitchRewards.ts';
