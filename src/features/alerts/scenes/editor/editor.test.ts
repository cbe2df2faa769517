/*
 * Checks the pure functions behind the scene editor: adding, copying and reordering layers, and
 * moving and resizing boxes. Nothing is rendered, and all geometry is in percent of the canvas.
 */
import { expect, test } from 'vitest';
import { sanitizeSceneElement } from '#shared/settings/customScenes.ts';
import { addLayer, copyLayer, newSceneElement, reorderLayers } from './edits.ts';
import { type Box, type Handle, moveBox, resizeBox, sizeTo } from './geometry.ts';

const box = (x: number, y: number, width: number, height: number): Box => ({ x, y, width, height });
const layer = (id: string, zIndex: number) => sanitizeSceneElement({ id, zIndex })!;
/**
 * Joins id and depth, so "back1" is the layer `back` at zIndex 1.
 */
const order = (layers: ReturnType<typeof reorderLayers>) => layers.map(({ id, zIndex }) => id + zIndex);

test('a new layer comes in front, and its copy beside it', () => {
  const emoji = newSceneElement('emoji');
  // All depths are below zero here, yet the new layer gets 0, because the search for the highest
  // starts at -1.
  expect(addLayer([layer('a', -3), layer('b', -1)], emoji).at(-1)).toMatchObject({ id: emoji.id, zIndex: 0 });
  expect(addLayer([layer('a', 0), layer('b', 4), layer('c', 2)], emoji).at(-1)?.zIndex).toBe(5);
  // 94 + 2 would be 96, but a copy stops at 95.
  expect(copyLayer({ ...emoji, x: 94, y: 10 })).toMatchObject({ x: 95, y: 12, emoji: '👋' });
});

test('a dropped layer takes the place of the one under it', () => {
  const layers = [layer('back', -5), layer('front', 9), layer('middle', 0)];
  // From the front the order is front, middle, back. Moving `front` to the last place gives
  // middle, back, front, which is then numbered from the back: 0, 1, 2. The list itself keeps its
  // order.
  expect(order(reorderLayers(layers, 'front', 'back'))).toEqual(['back1', 'front0', 'middle2']);
  expect(order(reorderLayers(layers, 'back', 'middle'))).toEqual(['back1', 'front2', 'middle0']);
});

test('a moved layer snaps to the nearest line and never leaves the canvas', () => {
  const others = [box(20, 20, 10, 10)];
  // The left edge at 30.6 is 0.6 from the other box's right edge at 30, within the limit of 1. No
  // line is that near to y = 55, so it stays and has no guide.
  expect(moveBox(box(0, 0, 10, 10), { x: 30.6, y: 55 }, others)).toEqual({
    x: 30,
    y: 55,
    guides: { x: [30], y: [] },
  });
  // With Shift it lies exactly where the mouse is.
  expect(moveBox(box(0, 0, 10, 10), { x: 30.6, y: 500 })).toMatchObject({ x: 30.6, y: 90 });
});

test.each<[string, Box, Handle, [number, number], boolean, Box]>([
  ['past the canvas', box(80, 10, 10, 10), 'e', [40, 0], false, box(80, 10, 20, 10)],
  ['past the left of the canvas', box(20, 10, 10, 10), 'nw', [-90, -90], false, box(0, 0, 30, 20)],
  ['past its own right edge', box(20, 10, 10, 10), 'w', [50, 0], false, box(28, 10, 2, 10)],
  ['up, with its shape', box(20, 40, 10, 20), 'n', [0, -20], true, box(20, 20, 20, 40)],
  ['past the canvas, with its shape', box(20, 60, 10, 20), 'se', [90, 1], true, box(20, 60, 20, 40)],
  [
    'a corner, where the larger change leads',
    box(50, 50, 10, 20),
    'nw',
    [-1, -20],
    true,
    box(40, 30, 20, 40),
  ],
])('a layer is resized %s', (_, start, handle, [x, y], keepsShape, expected) => {
  // In the last case the width grows by 1.1 and the height by 2, so the height leads and both
  // double. The lower right corner stays at 60, 70, which puts the box at 40, 30.
  const after = resizeBox(start, handle, { x, y }, keepsShape);
  for (const side of ['x', 'y', 'width', 'height'] as const) expect(after[side]).toBeCloseTo(expected[side]);
});

test('a typed width changes the height of a locked shape only', () => {
  expect(sizeTo(box(0, 0, 30, 10), 'width', 50, false)).toEqual({ width: 50 });
  // The ratio asks for a height of 200, which is capped at 100.
  expect(sizeTo(box(0, 0, 10, 40), 'width', 50, true)).toEqual({ width: 50, height: 100 });
});
