/*
 * Draws backgrounds and effects for the looks on whichever context it is given. The path helpers
 * only trace, so filling or stroking is left to the caller. drawVignette and drawScanLines paint
 * over what is there and leave fillStyle changed, while drawPerspectiveGrid puts the context back
 * as it was.
 */
import { apart } from './layers.ts';
import { fract, seededRandom, TURN, within } from './numbers.ts';
import type { Context } from './text.ts';

export type Stop = readonly [at: number, color: string];

export function withStops(gradient: CanvasGradient, stops: readonly Stop[]) {
  for (const [at, color] of stops) gradient.addColorStop(at, color);
  return gradient;
}

export function roundRectPath(context: Context, x: number, y: number, w: number, h: number, radius: number) {
  context.beginPath();
  context.roundRect(x, y, w, h, radius);
}

/** The path through these points, closed. */
export function polygonPath(context: Context, points: readonly (readonly [x: number, y: number])[]) {
  context.beginPath();
  for (const [x, y] of points) context.lineTo(x, y);
  context.closePath();
}

/** Darkens the edges of the frame. */
export function drawVignette(context: Context, w: number, h: number, strength = 0.55) {
  const shorter = Math.min(w, h);
  // The outer circle reaches past the corners, which lie at 0.5 of the diagonal, so they stay
  // below full strength: at 1920 by 1080 they get about 0.79 of it.
  const gradient = context.createRadialGradient(
    ...([w / 2, h / 2, shorter / 4] as const),
    ...([w / 2, h / 2, 0.6 * Math.hypot(w, h)] as const),
  );
  context.fillStyle = withStops(gradient, [
    [0, 'rgba(0, 0, 0, 0)'],
    [1, `rgba(0, 0, 0, ${strength})`],
  ]);
  context.fillRect(0, 0, w, h);
}

/** Thin dark lines, as a tube's picture has them. */
export function drawScanLines(
  context: Context,
  w: number,
  h: number,
  opacity: number,
  size: number,
  gap: number,
) {
  context.fillStyle = `rgba(0, 0, 0, ${opacity})`;
  // The gap has to be above zero, or y would never reach h.
  for (let y = 0; y < h; y += gap) context.fillRect(0, y, w, size);
}

/** The points of a mountain ridge, from left to right: how far along, and how high. */
export function ridgeProfile(seed: number, n: number): [x: number, height: number][] {
  const random = seededRandom(seed);
  // Taken before the jitter of the points, so a seed gives the same three waves whatever n is.
  const phases = [random(), random(), random()];
  const wave = (x: number, at: number, cycles: number) => Math.sin(TURN * (cycles * x + phases[at]!));
  return Array.from({ length: n + 1 }, (_, k) => {
    const x = k / n;
    // The waves add up to 0.45 either way, which gives 0.1 to 1; the jitter adds up to 0.06 more,
    // so the ends have to be cut.
    const height = 0.55 + 0.25 * wave(x, 0, 2.1) + 0.14 * wave(x, 1, 5.3) + 0.06 * wave(x, 2, 11.7);
    return [x, within(height + (random() - 0.5) * 0.12, 0.05, 1)];
  });
}

interface GridLook {
  color: string;
  lineWidth: number;
  glow?: number;
  columns?: number;
  rows?: number;
  /** Rows that pass in one loop. */
  slots?: number;
  spread?: number;
}

/** A floor that runs toward the viewer. */
export function drawPerspectiveGrid(
  context: Context,
  w: number,
  h: number,
  horizon: number,
  phase: number,
  { color, lineWidth, glow = 0, columns = 22, rows = 14, slots = 3, spread = 2.6 }: GridLook,
) {
  apart(context, () => {
    context.beginPath();
    context.rect(0, horizon, w, h - horizon);
    context.clip();
    context.strokeStyle = color;
    context.lineWidth = lineWidth;
    if (glow) {
      context.shadowColor = color;
      context.shadowBlur = glow;
    }
    const line = (x0: number, y0: number, x1: number, y1: number) => {
      context.beginPath();
      context.moveTo(x0, y0);
      context.lineTo(x1, y1);
      context.stroke();
    };
    for (let k = -columns; k <= columns; k++) {
      const step = k * (w / columns);
      line(w / 2 + step * 0.08, horizon, w / 2 + step * spread, h);
    }
    // When this falls from almost 1 back to 0, row j stands where row j + 1 just was, so nothing
    // jumps. The loop closes without a seam only if slots is whole.
    const passed = fract(phase * slots);
    for (let j = 0; j <= rows; j++) {
      const t = (j + passed) / rows;
      // The power crowds the rows near the horizon: t = 0.5 lands at about 0.2 of the depth.
      // Below, rows fade in over the first third, so none pops up.
      const y = horizon + (h - horizon) * t ** 2.3;
      context.globalAlpha = within(t * 3);
      line(0, y, w, y);
    }
  });
}
