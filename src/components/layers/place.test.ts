/*
 * Checks the arithmetic of `place` with a box of 300 by 200 in a fixed window, then with one
 * taller than the window. `toMatchObject` compares just the fields that a case lists.
 */
import { expect, test } from 'vitest';
import { place } from './place.ts';

const view = { width: 1000, height: 800 };
const anchor = (left: number, top: number) => ({ left, top, width: 100, height: 30 });

// With the default gap of 4, the first box lands at 100 + 30 + 4 = 134. In the second, 150 pixels
// are free below and 620 above, so it opens upward at 620 - 4 - 200 = 416.
test.each([
  ['hangs below its anchor', anchor(200, 100), {}, { side: 'bottom', left: 200, top: 134 }],
  [
    'opens upward where there is more room',
    anchor(200, 620),
    { room: 220 },
    { side: 'top', left: 200, top: 416 },
  ],
  ['stays below while there is room enough', anchor(200, 540), { room: 220 }, { side: 'bottom', top: 574 }],
  ['never leaves the window', anchor(960, 100), {}, { left: 692 }],
  [
    'centres a tip above',
    anchor(400, 400),
    { side: 'top', align: 'center', gap: 8 },
    { left: 300, top: 192 },
  ],
  [
    'puts a tip below near the top edge',
    anchor(400, 40),
    { side: 'top', room: 64 },
    { side: 'bottom', top: 74 },
  ],
  [
    'stands at the left of its anchor',
    anchor(600, 300),
    { side: 'left' },
    { side: 'left', left: 296, top: 300 },
  ],
  [
    'stands above a bar that fills the window',
    { left: 0, top: 750, width: 1000, height: 50 },
    { side: 'right' },
    { side: 'top', left: 8, top: 546 },
  ],
] as const)('a floating box %s', (_, at, placing, where) => {
  expect(place(at, { width: 300, height: 200 }, view, placing)).toMatchObject(where);
});

// The lower limit is 800 - 900 - 8 = -108, and the edge of 8 wins over it.
test('a box that fits nowhere still begins inside the window', () => {
  expect(place(anchor(0, 300), { width: 300, height: 900 }, view)).toMatchObject({ left: 8, top: 8 });
});
