import { clamp } from '#shared/settings/rules.ts';

// All in percent of the canvas.

export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}
export interface Point {
  x: number;
  y: number;
}
/** The lines that a moved box has come to lie on. */
export interface Guides {
  x: readonly number[];
  y: readonly number[];
}

/** As high as wide on a screen of 16:9. */
export const SQUARE = 16 / 9;
const SNAPS_WITHIN = 1;
const SMALLEST = 2;

export const NO_GUIDES: Guides = { x: [], y: [] };

const linesOf = (start: number, size: number) => [start, start + size / 2, start + size];

export const keepInside = <Moved extends Box>(box: Moved): Moved => ({
  ...box,
  x: clamp(box.x, 0, 100 - box.width),
  y: clamp(box.y, 0, 100 - box.height),
});

/** The nearest line for one direction, and how far away it is. Of two equally near ones the first holds. */
function nearest(own: readonly number[], lines: readonly number[]) {
  let best = { shift: 0, guides: [] as number[] };
  let least = SNAPS_WITHIN;
  for (const line of own) {
    for (const guide of lines) {
      const distance = Math.abs(guide - line);
      if (distance >= least) continue;
      least = distance;
      best = { shift: guide - line, guides: [guide] };
    }
  }
  return best;
}

/** Puts a box on the lines of the canvas and of other boxes that it nearly touches. */
function snapToGuides(box: Box, others: readonly Box[]): Point & { guides: Guides } {
  const across = [0, 50, 100, ...others.flatMap(({ x, width }) => linesOf(x, width))];
  const down = [0, 50, 100, ...others.flatMap(({ y, height }) => linesOf(y, height))];
  const x = nearest(linesOf(box.x, box.width), across);
  const y = nearest(linesOf(box.y, box.height), down);
  return { x: box.x + x.shift, y: box.y + y.shift, guides: { x: x.guides, y: y.guides } };
}

/** Where a dragged box is; `others` are those that it snaps to. */
export function moveBox(start: Box, travel: Point, others?: readonly Box[]): Point & { guides: Guides } {
  const moved = keepInside({ ...start, x: start.x + travel.x, y: start.y + travel.y });
  if (!others) return { x: moved.x, y: moved.y, guides: NO_GUIDES };
  const { guides, ...snapped } = snapToGuides(moved, others);
  const { x, y } = keepInside({ ...moved, ...snapped });
  return { x, y, guides };
}

/** Which edges a handle drags: -1 for the left or upper one, 1 for the other, 0 for none. */
export const HANDLES = {
  nw: [-1, -1],
  n: [0, -1],
  ne: [1, -1],
  e: [1, 0],
  se: [1, 1],
  s: [0, 1],
  sw: [-1, 1],
  w: [-1, 0],
} as const;
export type Handle = keyof typeof HANDLES;

/** One direction of a resize. The other edge stays, and the dragged one stops at the edge of the canvas. */
function drag(start: number, size: number, edge: -1 | 0 | 1, travel: number) {
  const most = Math.min(100, Math.max(size, edge < 0 ? start + size : 100 - start));
  return { most, size: edge === 0 ? size : clamp(size + edge * travel, SMALLEST, most) };
}

/** A box whose handle was dragged. With its shape kept, both sides grow by the same factor. */
export function resizeBox(box: Box, handle: Handle, travel: Point, keepsShape: boolean): Box {
  const [edgeX, edgeY] = HANDLES[handle];
  const across = drag(box.x, box.width, edgeX, travel.x);
  const down = drag(box.y, box.height, edgeY, travel.y);
  let { size: width } = across;
  let { size: height } = down;
  if (keepsShape) {
    const [byWidth, byHeight] = [width / box.width, height / box.height];
    const widthLeads = edgeY === 0 || (edgeX !== 0 && Math.abs(byWidth - 1) >= Math.abs(byHeight - 1));
    const factor = clamp(
      widthLeads ? byWidth : byHeight,
      Math.max(1 / box.width, 1 / box.height),
      Math.min(across.most / box.width, down.most / box.height),
    );
    width = box.width * factor;
    height = box.height * factor;
  }
  return {
    x: edgeX < 0 ? box.x + box.width - width : box.x,
    y: edgeY < 0 ? box.y + box.height - height : box.y,
    width,
    height,
  };
}

/** A typed width or height. A locked shape changes the other side too. */
export function sizeTo(box: Box, side: 'width' | 'height', size: number, keepsShape: boolean): Partial<Box> {
  if (!keepsShape || box.width <= 0 || box.height <= 0) return { [side]: size };
  const other = side === 'width' ? 'height' : 'width';
  return { [side]: size, [other]: Math.min(100, (box[other] * size) / box[side]) };
}
