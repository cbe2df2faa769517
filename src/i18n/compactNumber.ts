import { formatNumber } from './index.ts';

/** Never rounded up: a goal that is nearly reached must not look reached. */
const cut = (value: number) => formatNumber(Math.floor(value * 10) / 10);

/** A count in little room: 12,345 reads "12.3K". */
export function compactNumber(value: number): string {
  if (value < 10_000) return formatNumber(value);
  return value < 1_000_000 ? `${cut(value / 1000)}K` : `${cut(value / 1_000_000)}M`;
}
