import { toNumber } from '#shared/settings/rules.ts';

/** What is missing, blank or no number takes the fallback; 0 stays. */
export function numberOr(fallback: number, value: unknown): number {
  const isBlank = value === null || (typeof value === 'string' && value.trim() === '');
  const number = isBlank ? Number.NaN : toNumber(value);
  return Number.isFinite(number) ? number : fallback;
}
