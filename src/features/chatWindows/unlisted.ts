import { getPlatform, platformIds } from '#shared/platforms/list.ts';

const LISTED = ['twitch', 'kick', 'tiktok'];

/** Platforms that never say who is there. */
export const UNLISTED = platformIds({ kind: 'streaming', order: 'chat' }).filter(id => !LISTED.includes(id));

/** Whether the platform says how many there are. */
export const countsViewers = (platform: string) =>
  getPlatform(platform)?.capabilities.hasViewerCount?.supported === true;
