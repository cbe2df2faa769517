export * from './account.ts';
export * from './lateAnswer.ts';
export * from './pending.ts';
export * from './stillHolds.ts';
export * from './twitch/index.ts';
