/*
 * Checks the rush limit with made-up times.
 */
import { expect, test } from 'vitest';
import { createRushWatch } from './rush.ts';

test('chat rushes while more than eight rows come within a second, however often they are drawn', () => {
  const isRushing = createRushWatch();
  expect(isRushing([1, 2, 3, 4], 0)).toBe(false);
  expect(isRushing([1, 2, 3, 4], 100)).toBe(false);
  // Eight rows so far: the repeated four don't count twice.
  expect(isRushing([5, 6, 7, 8], 500)).toBe(false);
  expect(isRushing([9], 900)).toBe(true);
  // The first four have aged out.
  expect(isRushing([10], 1100)).toBe(false);
});
