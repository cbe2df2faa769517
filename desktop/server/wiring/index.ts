import { wireFacebook } from './facebook.ts';
import type { Ground, Wired } from './ground.ts';
import { wireKick } from './kick.ts';
import { wireTiktok } from './tiktok.ts';
import { wireYoutube } from './youtube.ts';

export type { Ground, Wired } from './ground.ts';

/** The features by name, from top to bottom: each is handed the few things that it may use of those above it. */
export function wireFeatures(ground: Ground) {
  const { wake, pending } = ground;

  return {
    'waking up': { stop: wake.stop },
    'pending sign-ins': { stop: pending.stop },
    tiktok: wireTiktok(ground),
    kick: wireKick(ground),
    facebook: wireFacebook(ground),
    youtube: wireYoutube(ground),
  } satisfies Record<string, Wired>;
}
