/** Every platform, in registry order. */
export const PLATFORM_IDS = [
  'twitch',
  'youtube',
  'kick',
  'tiktok',
  'instagram',
  'facebook',
  'rumble',
  'kofi',
] as const;

export type PlatformId = (typeof PLATFORM_IDS)[number];
