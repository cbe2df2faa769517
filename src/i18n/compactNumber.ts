import { formatNumber } from './index.ts';

/** Never rounded up: a goal that is nearly reached must not look reached. No overlay writes so, whose browser rounds. */
const CUT = { notation: 'compact', maximumFractionDigits: 1, roundingMode: 'trunc' } as const;

/** A count in little room: 12,345 reads "12.3K", and "12,3 тыс." in Russian. */
export const compactNumber = (value: number) => formatNumber(value, value < 10_000 ? undefined : CUT);
