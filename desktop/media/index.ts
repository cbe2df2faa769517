export * as alertVideos from './alertMedia.ts';
export { type AlertMedia, createAlertMedia } from './alertMedia.ts';
export * as brbClips from './brbLibrary.ts';
export type { PictureFolder } from './overlayImages/index.ts';
export * as overlayImages from './overlayImages/index.ts';
export { ownFileHeaders } from './ownFileHeaders.ts';
