/*
 * Pins down how a step is reckoned and how typed text becomes a whole number, both given back as
 * text.
 */
import { expect, test } from 'vitest';
import { stepped, wholeIn } from './numbers.ts';

// An empty value with a least of 5 starts at 5, so one step up gives 6.
test.each([
  ['from nothing, it starts at the least', '', 1, { min: 5 }, '6'],
  ['with the decimals of the step', 9.5, 1, { max: 10, step: 0.25 }, '9.75'],
  ['never past the most', 10, 1, { max: 10 }, '10'],
  ['never past the least', '0', -1, { min: 0 }, '0'],
  ['without a rounding error', 0.2, 1, { step: 0.1 }, '0.3'],
  ['a fraction stays one where any step goes', 1.5, 1, { step: 'any' }, '2.5'],
] as const)('a step goes %s', (_, value, direction, bounds, text) => {
  expect(stepped(value, direction, bounds)).toBe(text);
});

// "1,2,3" has neither groups of three digits nor a single fraction, so nothing is taken from it.
test.each([
  ['200,00', '200'],
  ['1.500,50', '1500'],
  ['1,500.5', '1500'],
  ['1 500 000', '1500000'],
  ["-12'345", '-12345'],
  ['1,5', '1'],
  ['1234.567', '1234'],
  ['２００', '200'],
  ['5.', '5'],
  ['', ''],
  ['1,2,3', ''],
])('"%s" is %s where whole numbers are wanted', (typed, whole) => {
  expect(wholeIn(typed)).toBe(whole);
});
