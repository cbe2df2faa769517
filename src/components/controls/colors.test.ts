/*
 * Pins down how colour texts are read, widened and refused, and which colours are derived from
 * them for legible words and edges.
 */
import { expect, test } from 'vitest';
import { edgeFor, hexToRgba, normalizeHexColor, readableColor, splitHexAlpha } from './colors.ts';

// The colour's own alpha multiplies the given one, which is held to 0 to 1. What can't be read
// turns black but keeps the given alpha.
test.each([
  ['#fff', 0.5, 'rgba(255, 255, 255, 0.5)'],
  ['#ff000080', 1, `rgba(255, 0, 0, ${128 / 255})`],
  ['336699', 2, 'rgba(51, 102, 153, 1)'],
  ['blue', 0.3, 'rgba(0, 0, 0, 0.3)'],
  ['#zzz', 1, 'rgba(0, 0, 0, 1)'],
  [null, 1, 'rgba(0, 0, 0, 1)'],
])('hexToRgba reads %s', (color, alpha, rgba) => {
  expect(hexToRgba(color, alpha)).toBe(rgba);
});

// An alpha of ff is dropped as opaque, so equal colours get equal texts.
test.each([
  [' ##ABCDEFFF ', '#abcdef'],
  ['#ABC', '#aabbcc'],
  ['11223380', '#11223380'],
  ['#12', null],
  ['#12345', null],
  ['red', null],
  [7, null],
])('normalizeHexColor reads %s', (value, color) => {
  expect(normalizeHexColor(value)).toBe(color);
});

test('a colour parts into its six digits and its alpha', () => {
  expect(splitHexAlpha('#11223333')).toEqual({ color: '#112233', alpha: 0.2 });
  expect(splitHexAlpha('nothing')).toEqual({ color: '#000000', alpha: 1 });
});

// Black has luminance 0, so its share is 0.5 × 1.4 = 0.7, and 255 × 0.7 rounds to 179.
test.each([
  ['#000', 'rgb(179,179,179)'],
  ['#7c6cff', 'rgb(128,112,255)'],
  ['ffffff', 'rgb(255,255,255)'],
  ['red', '#c9c1ff'],
])('readableColor lightens %s', (color, readable) => {
  expect(readableColor(color)).toBe(readable);
});

// The alpha is cut off before the luminance is judged, and an empty text gets the dark edge.
test('dark letters get a light edge, see-through ones too', () => {
  const [dark, light] = [edgeFor('#ffffff'), edgeFor('#000000')];
  expect(dark).not.toBe(light);
  expect(['#111827cc', '#222', '#fef3c780', ''].map(edgeFor)).toEqual([light, light, dark, dark]);
});
