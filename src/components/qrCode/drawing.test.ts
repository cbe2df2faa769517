/*
 * Pins the width of the free square, which has to be odd: 25 modules give 5.5, rounded to 6 and
 * raised to 7.
 */
import { expect, test } from 'vitest';
import { holeSide } from './drawing.ts';

test.each([
  [21, 5, 5],
  [25, 7, 5],
  [57, 13, 11],
])('%i modules leave %i free in the middle, or %i for a long text', (modules, short, long) => {
  expect([holeSide(modules, false), holeSide(modules, true)]).toEqual([short, long]);
});
