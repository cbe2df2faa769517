import { clamp, isNumber } from '#shared/settings/rules.ts';
import type { EmoteWall } from './pictures.ts';

export const MODES = ['float', 'rain', 'zoom'] as const;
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

export interface Emote {
  url: string;
  /** Parts of the width and the height. */
  x: number;
  y: number;
  size: number;
  drift: number;
  driftY: number;
  spin: number;
  zoom: number;
}

/** From -most to most. */
const around = (most: number) => (2 * Math.random() - 1) * most;

export function createEmote(url: string, wall: EmoteWall): Emote {
  const mode = modeOf(wall);
  const { driftPx, scatterPx, spinDeg, zoomScale = 2.4 } = motionOf(wall, mode);
  const range = (mode === 'zoom' ? scatterPx : driftPx) ?? 120;
  return {
    url,
    x: Math.random(),
    y: 0.1 + Math.random() * 0.8,
    size: Math.max(16, Math.round((wall.size || 64) * (1 + around(wall.sizeJitter)))),
    drift: around(range),
    driftY: mode === 'zoom' ? around(range) : 0,
    spin: around(spinDeg),
    zoom: zoomScale * (0.75 + Math.random() * 0.5),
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

export const peakOf = ({ opacity }: EmoteWall) => clamp(Number(opacity) || 1, 0.05, 1);
