/*
 * Paints hearts onto small canvases and keeps them, so that hearts with the same color and picture
 * share one canvas. The function from createHeartPictures looks in its map first and calls paint
 * when nothing is found.
 */
import { HEART_ROOM } from './hearts.ts';

const HEART = new Path2D(
  'M23.6 0c-3.4 0-6.3 2.7-7.6 5.6C14.7 2.7 11.8 0 8.4 0 3.8 0 0 3.8 0 8.4c0 9.4 9.5 11.9 16 21.2 6.1-9.3 16-12.1 16-21.2C32 3.8 28.2 0 23.6 0Z',
);
const LIGHT = new Path2D(
  'M8.6 3.2c-2.9 0-5.2 2.2-5.2 5 0 .9.7 1.5 1.4 1.5.8 0 1.3-.5 1.5-1.3.3-1.4 1.2-2.3 2.6-2.5.8-.1 1.3-.6 1.3-1.3 0-.8-.7-1.4-1.6-1.4Z',
);
/** Units of the paths. */
const WIDTH = 32;
const HEIGHT = 29.6;
/** Sharp also for the largest heart. */
const EDGE = 192;
/**
 * Caps the canvases held, since each new viewer's picture adds one per color.
 */
const MOST_KEPT = 60;

function paint(color: string, avatar: CanvasImageSource | null) {
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = EDGE;
  const context = canvas.getContext('2d')!;
  // Pixels per path unit: 192 / 1.25 / 32 = 4.8. The heart is then 153.6 px wide, which leaves
  // 19.2 px on each side for the shadow.
  const unit = EDGE / HEART_ROOM / WIDTH;
  context.translate((EDGE - WIDTH * unit) / 2, (EDGE - HEIGHT * unit) / 2);
  context.scale(unit, unit);
  context.shadowColor = 'rgba(0, 0, 0, 0.4)';
  // Canvas shadows ignore the scale set above, so these sizes are in pixels of the canvas.
  context.shadowBlur = EDGE / 20;
  context.shadowOffsetY = EDGE / 40;
  context.fillStyle = color;
  context.fill(HEART);
  // Otherwise the highlight and the avatar would cast shadows of their own.
  context.shadowColor = 'transparent';
  context.fillStyle = 'rgba(255, 255, 255, 0.35)';
  context.fill(LIGHT);
  if (avatar) {
    // 0.18 + 0.64 + 0.18 = 1, so the circle sits in the middle across. The clip is never undone,
    // so anything painted after it would be cut to the circle.
    const edge = WIDTH * 0.64;
    const [left, top] = [WIDTH * 0.18, HEIGHT * 0.1];
    context.beginPath();
    context.arc(left + edge / 2, top + edge / 2, edge / 2, 0, 2 * Math.PI);
    context.clip();
    context.drawImage(avatar, left, top, edge, edge);
  }
  return canvas;
}

/** Paints each heart once, with the picture of whoever liked where one is given. */
export function createHeartPictures() {
  const kept = new Map<string, HTMLCanvasElement>();
  return function pictureOf(color: string, avatarUrl = '', avatar: CanvasImageSource | null = null) {
    const name = `${color} ${avatarUrl}`;
    const known = kept.get(name);
    if (known) return known;
    const picture = paint(color, avatar);
    kept.set(name, picture);
    // A Map keeps the order of insertion, so the first key is the one painted longest ago. Being
    // found again doesn't move a picture back in line.
    if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
    return picture;
  };
}
