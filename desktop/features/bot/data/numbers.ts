import { clamp, isText, membersOf, toNumber } from '#shared/settings/rules.ts';

/** Without its fraction; what is no number counts as 0. Beyond the exact ones, nothing could be added or taken. */
export function wholeOf(value: unknown): number {
  const number = Math.trunc(toNumber(value));
  // Also for -0, which a file would keep.
  if (!Number.isFinite(number) || number === 0) return 0;
  return clamp(number, Number.MIN_SAFE_INTEGER, Number.MAX_SAFE_INTEGER);
}

const isNumeric = (value: unknown) => (isText(value) ? value.trim() !== '' : typeof value === 'number');

/** The members that are numbers, also those in quotes. */
export const numbersOf = (value: unknown) =>
  new Map(
    Object.entries(membersOf(value))
      .filter(([, member]) => isNumeric(member) && Number.isFinite(Number(member)))
      .map(([name, member]) => [name, Number(member)]),
  );
