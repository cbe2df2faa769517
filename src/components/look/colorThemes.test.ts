/*
 * Checks that applying a theme keeps an overlay's two alpha digits, and that matching ignores
 * letter case and alpha but needs every mapped key to hold its colour.
 */
import { expect, test } from 'vitest';
import { applyPillPreset, matchPillPreset, PILL_COLOR_PRESETS } from './colorThemes.ts';

test('a theme colours an overlay, keeps what its colours let through, and is found again', () => {
  const ocean = PILL_COLOR_PRESETS[2]!;
  const keys = { plate: 'bg', text: 'fg' };
  const look = applyPillPreset(ocean, keys, { bg: '#FFFFFF80', fg: '#000000' });
  expect(look).toEqual({ bg: '#06182b80', fg: '#f0f9ff' });
  expect(matchPillPreset({ ...look, bg: '#06182B80' }, keys)).toBe('Ocean');
  expect(matchPillPreset({ bg: '#06182b' }, keys)).toBe(null);
});
