/*
 * Checks that the comparison follows numeric order, and answers false for equal versions,
 * pre-release builds and unreadable parts.
 */
import { expect, test } from 'vitest';
import { isNewerVersion } from './isNewerVersion.ts';

test.each([
  ['1.10.0', '1.9.2', true],
  ['1.9.2', '1.10.0', false],
  ['2', '2.0.0', false],
  ['1.4.0-beta', '1.4.0', false],
  ['0.0.1', '', false],
  ['1.x', '1.0', false],
  ['2.0', '1.x', false],
])('isNewerVersion(%s, %s) is %s', (a, b, expected) => {
  expect(isNewerVersion(a, b)).toBe(expected);
});
