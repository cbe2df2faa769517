import type { ShownMessage } from '#shared/contract/hub.ts';
import { clamp, isText, toNumber } from '#shared/settings/rules.ts';
import type { TiktokLikesOverlay } from '#shared/settings/tiktokOverlays.ts';

const COLORS = [
  ...['#ff4d7e', '#ff859d', '#0ea5e9', '#8f81fc', '#60a5fa', '#f472b6'],
  ...['#fb7185', '#38bdf8', '#f97316', '#facc15', '#22d3ee', '#ec4899'],
] as const;
const MOST_AT_ONCE = 20;

export interface Heart {
  /** Part of the width. */
  x: number;
  size: number;
  color: string;
  drift: number;
  /** How much of its time it takes: a burst that rose as one would look like a row. */
  pace: number;
  /** Of the viewer who liked; empty for a plain heart. */
  avatarUrl: string;
}

const oneOf = <Value>(values: readonly Value[]) => values[Math.floor(Math.random() * values.length)]!;

/** How many hearts a message sends up; 0 for what is no like. */
export function likesOf({ kind, type, platform, value }: ShownMessage) {
  if (kind !== 'event' || type !== 'like' || platform !== 'tiktok') return 0;
  return clamp(Math.floor(toNumber(value)) || 1, 1, MOST_AT_ONCE);
}

export function createHeart(look: TiktokLikesOverlay, avatarUrl: unknown): Heart {
  const { heartSize, sizeJitter, randomSize, randomX, randomColor, driftX } = look;
  const factor = randomSize ? 1 + (2 * Math.random() - 1) * sizeJitter : 1;
  const carries = look.showAvatar && isText(avatarUrl) && Math.random() < look.avatarChance;
  return {
    x: randomX ? Math.random() : look.spawnX,
    size: Math.max(12, Math.round((heartSize || 48) * factor)),
    color: randomColor ? oneOf(COLORS) : oneOf([look.color1, look.color2]),
    drift: (2 * Math.random() - 1) * driftX,
    pace: 0.75 + Math.random() * 0.25,
    avatarUrl: carries ? avatarUrl : '',
  };
}
