import type { ShownMessage } from '#shared/contract/hub.ts';
import { clamp, toNumber } from '#shared/settings/rules.ts';
import type { TiktokLikesOverlay } from '#shared/settings/tiktokOverlays.ts';
import type { Flyer } from '../../../overlay/sky.ts';

const COLORS = [
  ...['#ff4d7e', '#ff859d', '#0ea5e9', '#8f81fc', '#60a5fa', '#f472b6'],
  ...['#fb7185', '#38bdf8', '#f97316', '#facc15', '#22d3ee', '#ec4899'],
] as const;
const MOST_AT_ONCE = 20;

const oneOf = <Value>(values: readonly Value[]) => values[Math.floor(Math.random() * values.length)]!;

/** Between one heart of a burst and the next: all at once they would rise as one band. */
const APART_MS = 90;
export const takeOff = (heart: number) => (heart === 0 ? 0 : (heart + Math.random()) * APART_MS);

/** How many hearts a message sends up; 0 for what is no like. */
export function likesOf({ kind, type, platform, value }: ShownMessage) {
  if (kind !== 'event' || type !== 'like' || platform !== 'tiktok') return 0;
  return clamp(Math.floor(toNumber(value)) || 1, 1, MOST_AT_ONCE);
}

export const heartColor = ({ randomColor, color1, color2 }: TiktokLikesOverlay) =>
  randomColor ? oneOf(COLORS) : oneOf([color1, color2]);

const GROWN = 0.15;
const FADES = 0.8;
const FLOOR_PX = 24;

/** Swells a little over its size before it settles. */
const spring = (part: number) => 1 + 2.2 * (part - 1) ** 3 + 1.2 * (part - 1) ** 2;

/** One heart on its way up. It rises evenly, so that a crowd of them doesn't pile up. */
export function createHeart(look: TiktokLikesOverlay, picture: CanvasImageSource, delayMs: number): Flyer {
  const { heartSize, sizeJitter, randomSize, randomX, spawnX, driftX, riseDistance, growIn } = look;
  const factor = randomSize ? 1 + (2 * Math.random() - 1) * sizeJitter : 1;
  const size = Math.max(12, Math.round((heartSize || 48) * factor));
  const x = randomX ? Math.random() : spawnX;
  const drift = (2 * Math.random() - 1) * driftX;
  const pace = 0.75 + Math.random() * 0.25;
  return {
    // The picture has room for the shadow around the heart.
    size: size * HEART_ROOM,
    delayMs,
    lifeMs: (look.durationMs || 4000) * pace,
    picture: () => picture,
    pose(part, width, height) {
      const grown = growIn ? Math.min(1, part / GROWN) : 1;
      return {
        x: x * width + drift * part,
        y: height - FLOOR_PX - size / 2 - riseDistance * height * part,
        scale: Math.max(0.01, spring(grown)),
        angle: 0,
        opacity: Math.min(grown, clamp((1 - part) / (1 - FADES), 0, 1)),
      };
    },
  };
}

/** The edge of a heart's picture, in widths of the heart. */
export const HEART_ROOM = 1.25;
