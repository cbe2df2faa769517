/*
 * Writes counts, percentages and money for the insight cards, and works out the change between two
 * periods.
 */
import { dollars } from '#shared/dollars.ts';
import { amount } from '#shared/written.ts';

export const count = (value: number) => amount(value);
export const signed = (value: number, written = value.toFixed(0)) => (value >= 0 ? `+${written}` : written);
/** "+12%" */
export const percent = (value: number) =>
  amount(value / 100, { style: 'percent', signDisplay: 'always', maximumFractionDigits: 0 });
/**
 * Cents are shown below 10 only: 9.5 becomes $9.50, and 30 becomes $30.
 */
export const money = (value: number) => amount(value, dollars(value < 10 ? 2 : 0));

/** From nothing to something is 100 percent. */
export function change(before: number, now: number) {
  if (before === 0) return now > 0 ? 100 : 0;
  return ((now - before) / before) * 100;
}
