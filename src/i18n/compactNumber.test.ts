import { expect, test } from 'vitest';
import { compactNumber } from './compactNumber.ts';

test('a large count is cut, never rounded up', () => {
  const counts = [0, 9999, 10_050, 12_399, 999_999, 1_299_000];
  expect(counts.map(compactNumber)).toEqual(['0', '9,999', '10K', '12.3K', '999.9K', '1.2M']);
});
