/*
 * Checks that compact counts are cut in English and Japanese.
 */
import { afterEach, expect, test } from 'vitest';
import { compactNumber } from './compactNumber.ts';
import { setLanguage } from './index.ts';

// The language is shared by the whole module.
afterEach(() => setLanguage('en'));

test('a large count is cut, never rounded up, and short as the reader writes it', () => {
  const counts = [0, 9999, 10_050, 12_399, 999_999, 1_299_000];
  expect(counts.map(compactNumber)).toEqual(['0', '9,999', '10K', '12.3K', '999.9K', '1.2M']);
  setLanguage('ja');
  // Japanese counts in units of 10,000, so 12,399 is 1.2399 of them.
  expect([12_399, 999_999].map(compactNumber)).toEqual(['1.2万', '99.9万']);
});
