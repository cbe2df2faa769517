/*
 * Checks how `goalAmount` rounds and writes amounts, in English and in German.
 */
import { afterEach, expect, test } from 'vitest';
import { setLanguage } from '../../../i18n/index.ts';
import { goalAmount } from './amount.ts';

// The language is shared state, so the German set below would otherwise leak into later tests.
afterEach(() => setLanguage('en'));

test('tips are dollars, as the reader writes them, and all else is whole', () => {
  const tips = [1200, 12.5].map(value => goalAmount({ type: 'donations' }, value));
  expect(tips).toEqual(['$1,200', '$12.50']);
  expect(goalAmount({ type: 'bits' }, 1200.4)).toBe('1,200');
  setLanguage('de');
  expect(goalAmount({ type: 'donations' }, 12.5)).toBe('12,50\u00a0$');
});
