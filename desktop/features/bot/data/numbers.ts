import { toNumber } from '#shared/settings/rules.ts';

/** Without its fraction; what is no number counts as 0. */
export function wholeOf(value: unknown): number {
  const number = Math.trunc(toNumber(value));
  // Also for -0, which a file would keep.
  return Number.isFinite(number) ? number || 0 : 0;
}
