import { clamp, isNumber } from '#shared/settings/rules.ts';
import type { FlyingPicture } from '../../../overlay/flyingPicture.ts';
import type { Flyer } from '../../../overlay/sky.ts';
import type { EmoteWall } from './pictures.ts';

const MODES = ['float', 'rain', 'zoom'] as const;
export type Mode = (typeof MODES)[number];
export type Motion = EmoteWall['modes'][string];

/** How emotes move in each direction, until the streamer says otherwise. */
const MOTIONS: Record<Mode, Motion> = {
  float: { driftPx: 120, spinDeg: 360 },
  rain: { driftPx: 120, spinDeg: 360 },
  zoom: { scatterPx: 120, spinDeg: 180, zoomScale: 2.4 },
};

export const modeOf = ({ mode }: EmoteWall): Mode => MODES.find(known => known === mode) ?? 'float';

/** The motion of a direction: its own, or else what older versions saved for all of them. */
export function motionOf({ driftPx, spinDeg, modes }: EmoteWall, mode: Mode): Motion {
  const range = mode === 'zoom' ? 'scatterPx' : 'driftPx';
  return {
    ...MOTIONS[mode],
    ...(isNumber(driftPx) && { [range]: driftPx }),
    ...(isNumber(spinDeg) && { spinDeg }),
    ...modes[mode],
  };
}

const FADE_IN = 0.08;
/** From -most to most. */
const around = (most: number) => (2 * Math.random() - 1) * most;

/** One emote on its way over the screen. */
export function createEmote(picture: FlyingPicture, wall: EmoteWall, delayMs = 0): Flyer {
  const mode = modeOf(wall);
  const { driftPx, scatterPx, spinDeg, zoomScale = 2.4 } = motionOf(wall, mode);
  const isZoom = mode === 'zoom';
  const range = (isZoom ? scatterPx : driftPx) ?? 120;
  const size = Math.max(16, Math.round((wall.size || 64) * (1 + around(wall.sizeJitter))));
  const [x, y] = [Math.random(), 0.1 + Math.random() * 0.8];
  const [drift, driftY, spin] = [around(range), around(range), around(spinDeg)];
  const zoom = zoomScale * (0.75 + Math.random() * 0.5);
  const peak = clamp(Number(wall.opacity) || 1, 0.05, 1);
  const fadeOut = isZoom ? 0.8 : 0.85;

  return {
    size,
    lifeMs: wall.durationMs || 5000,
    delayMs,
    picture,
    pose(part, width, height) {
      const way = 1.1 * height * part;
      const yOf = { float: height + size / 2 - way, rain: way - size / 2, zoom: y * height + driftY * part };
      return {
        x: x * width + drift * part,
        y: yOf[mode],
        scale: isZoom ? 0.15 + (zoom - 0.15) * part : 1,
        angle: spin * part,
        opacity: peak * clamp(Math.min(part / FADE_IN, (1 - part) / (1 - fadeOut)), 0, 1),
      };
    },
  };
}

/** When each picture of a burst takes off, in milliseconds: the first at once. */
export function takeOffs(count: number, staggerMs: number) {
  let at = 0;
  return Array.from({ length: count }, (_, index) => {
    if (index > 0) at += Math.max(0, staggerMs) * (0.6 + Math.random() * 0.8);
    return at;
  });
}
