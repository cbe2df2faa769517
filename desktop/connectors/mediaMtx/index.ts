export { CONNECTIONS, PATHS } from './api.ts';
export * from './config.ts';
export { createHangUps } from './hangUps.ts';
export { feedInput, newerVideo, readsNewerVideo } from './newerVideo.ts';
export { createReadAhead } from './readAhead.ts';
export { type Refusal, readRefusal } from './refusal.ts';
export { createMediaMtx, type MediaMtx } from './server.ts';
