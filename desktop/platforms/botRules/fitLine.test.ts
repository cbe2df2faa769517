import { expect, test } from 'vitest';
import { fitLine } from './fitLine.ts';

test.each([
  ['short', 'short'],
  [`${'a'.repeat(199)} b`, 'a'.repeat(199)],
  // Half a link leads nowhere, however long it is.
  [`Shop: https://a.b/${'c'.repeat(200)}`, 'Shop:'],
  [`こんにちは ${'長'.repeat(300)}`, `こんにちは ${'長'.repeat(194)}`],
  [`${'長'.repeat(199)}👋`, '長'.repeat(199)],
])('YouTube gets whole words', (text, fitting) => {
  expect(fitLine('youtube', text)).toBe(fitting);
});
