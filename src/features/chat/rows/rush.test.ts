import { expect, test } from 'vitest';
import { createRushWatch } from './rush.ts';

test('chat rushes while more than five rows come within a second, however often they are drawn', () => {
  const isRushing = createRushWatch();
  expect(isRushing([1, 2, 3], 0)).toBe(false);
  expect(isRushing([1, 2, 3], 100)).toBe(false);
  expect(isRushing([4, 5], 500)).toBe(false);
  expect(isRushing([6], 900)).toBe(true);
  expect(isRushing([7], 1100)).toBe(false);
});
