import type { wireKick } from './kick.ts';
import type { wireTwitch } from './twitch.ts';
import type { wireYoutube } from './youtube.ts';

/** Those that streamers sign in to. */
export interface Platforms {
  twitch: ReturnType<typeof wireTwitch>;
  kick: ReturnType<typeof wireKick>;
  youtube: ReturnType<typeof wireYoutube>;
}
