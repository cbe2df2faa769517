import type { Context } from './text.ts';

const MOST = 40;

interface Layer {
  canvas: OffscreenCanvas;
  context: OffscreenCanvasRenderingContext2D;
  /** Made by this call: what never changes is drawn now, and reused from then on. */
  fresh: boolean;
}
const layers = new Map<string, Layer>();

/** A canvas that is kept for all frames of this size. */
export function layerCanvas(name: string, width: number, height: number): Layer {
  const [w, h] = [Math.max(1, Math.round(width)), Math.max(1, Math.round(height))];
  const key = `${name}:${w}x${h}`;
  const known = layers.get(key);
  if (known) {
    known.fresh = false;
    return known;
  }
  const canvas = new OffscreenCanvas(w, h);
  const layer = { canvas, context: canvas.getContext('2d')!, fresh: true };
  layers.set(key, layer);
  const [oldest] = layers.keys();
  if (layers.size > MOST && oldest) layers.delete(oldest);
  return layer;
}

/** The same, wiped: for what is put together anew in each frame. */
export function scratchLayer(name: string, width: number, height: number): Layer {
  const layer = layerCanvas(name, width, height);
  layer.context.reset();
  return layer;
}

/** Draws, and leaves the context as it was. */
export function apart(context: Context, draw: () => void) {
  context.save();
  draw();
  context.restore();
}
