import { platformIds } from '#shared/platforms/list.ts';

const LISTED = ['twitch', 'kick', 'tiktok'];

/** Platforms that never say who is there. */
export const UNLISTED = platformIds({ kind: 'streaming', order: 'chat' }).filter(id => !LISTED.includes(id));
