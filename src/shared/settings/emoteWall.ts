import { everyPlatform } from './rules.ts';
import { section } from './schema.ts';

/** Emotes, emoji and gift pictures from chat that fly across the screen. */
export const emoteWall = section({
  enabled: true,
  mode: 'float',
  size: 64,
  sizeJitter: 0.4,
  durationMs: 5000,
  maxParticles: 60,
  maxPerMessage: 5,
  staggerMs: 120,
  opacity: 1,
  platforms: everyPlatform(true),
  emojiFromText: true,
  tiktokGifts: true,
  previewSamples: true,
  /** One value for every mode: what older versions saved. */
  driftPx: 120,
  spinDeg: 360,
  modes: {
    float: { driftPx: 120, spinDeg: 360 },
    rain: { driftPx: 120, spinDeg: 360 },
    zoom: { scatterPx: 120, spinDeg: 180, zoomScale: 2.4 },
  } as Record<string, { spinDeg: number; driftPx?: number; scatterPx?: number; zoomScale?: number }>,
});
