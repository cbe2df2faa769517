/*
 * Checks how an alpha is appended to a hex colour, and searches the style sheets for copies of
 * colours that `styles/tokens.css` already names.
 */
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { withAlpha } from './tokens.ts';

// 0.5 × 255 is 127.5, rounded to 128, which is 80 in hex. 0.02 gives 5 and needs the leading zero.
// Shares beyond 0 and 1 are clamped.
test.each([
  [0.5, '#7c6cff80'],
  [0.02, '#7c6cff05'],
  [2, '#7c6cffff'],
  [-1, '#7c6cff00'],
])('an alpha of %s becomes two digits', (alpha, color) => {
  expect(withAlpha('#7c6cff', alpha)).toBe(color);
});

test('a colour that has a name is written out in no other sheet', () => {
  const sheets = globSync('**/*.css', { cwd: join(import.meta.dirname, '..') }).map(path => ({
    path: path.replaceAll('\\', '/'),
    text: readFileSync(join(import.meta.dirname, '..', path), 'utf8'),
  }));
  const { text: tokens = '' } = sheets.find(({ path }) => path === 'styles/tokens.css') ?? {};
  const named = [...tokens.matchAll(/--([\w-]+): (#[\da-f]{6});/g)].filter(([, , hex]) => hex !== '#ffffff');
  // If the sheet moved or its notation changed, no names would be found and the search below would
  // pass without checking anything.
  expect(named.length).toBeGreaterThan(30);

  const copies = sheets
    // What viewers see has colours of its own.
    .filter(({ path }) => path !== 'styles/tokens.css' && !path.includes('/chatStyles/'))
    .flatMap(({ path, text }) =>
      named.flatMap(([, name, hex = '']) => {
        // '#7c6cff' becomes 124, 108, 255. The search text leaves the bracket open, so that a
        // colour with an alpha behind it is found too.
        const parts = [1, 3, 5].map(at => Number.parseInt(hex.slice(at, at + 2), 16));
        return text.includes(hex) || text.includes(`(${parts.join(', ')}`) ? [`${path}: --${name}`] : [];
      }),
    );
  expect(copies).toEqual([]);
});
