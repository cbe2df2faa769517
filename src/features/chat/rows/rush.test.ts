/*
 * Checks the rush watch with made-up times in milliseconds, so no real waiting is needed.
 */
import { expect, test } from 'vitest';
import { createRushWatch } from './rush.ts';

const rows = (...ids: number[]) => ids.map(id => ({ message: { id }, isFresh: true }));

test('chat rushes from more than a row a second on, however often they are drawn', () => {
  const isRushing = createRushWatch();
  expect(isRushing(rows(1, 2, 3), 0)).toBe(false);
  // The same three ids again must not count as new.
  expect(isRushing(rows(1, 2, 3), 100)).toBe(false);
  expect(isRushing(rows(4, 5), 500)).toBe(false);
  expect(isRushing(rows(6), 4900)).toBe(true);
  expect(isRushing(rows(7), 5100)).toBe(false);
  expect(isRushing(rows(8, 9, 10, 11), 5200)).toBe(true);
  // An empty list ends the rush, so the single row after it is calm.
  isRushing([], 5300);
  expect(isRushing(rows(12), 5400)).toBe(false);
});
