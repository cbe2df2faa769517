import { isText, membersOf, toNumber } from '#shared/settings/rules.ts';

/** Without its fraction; what is no number counts as 0. */
export function wholeOf(value: unknown): number {
  const number = Math.trunc(toNumber(value));
  // Also for -0, which a file would keep.
  return Number.isFinite(number) ? number || 0 : 0;
}

const isNumeric = (value: unknown) => (isText(value) ? value.trim() !== '' : typeof value === 'number');

/** The members that are numbers, also those in quotes. */
export const numbersOf = (value: unknown) =>
  new Map(
    Object.entries(membersOf(value))
      .filter(([, member]) => isNumeric(member) && Number.isFinite(Number(member)))
      .map(([name, member]) => [name, Number(member)]),
  );
