import { expect, test } from 'vitest';
import { withAlpha } from './tokens.ts';

test.each([
  [0.5, '#7c6cff80'],
  [0.02, '#7c6cff05'],
  [2, '#7c6cffff'],
  [-1, '#7c6cff00'],
])('an alpha of %s becomes two digits', (alpha, color) => {
  expect(withAlpha('#7c6cff', alpha)).toBe(color);
});
