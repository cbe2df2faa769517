import { msg } from '../../../i18n/index.ts';
import { DAY } from '../formats.ts';

export type Bucket = 'day' | 'week' | 'month';

/** How far the growth page looks back, and what a bar stands for then. */
export const GROWTH_RANGES = {
  '7d': { span: msg('7 days'), days: 7, bucket: 'day' },
  '30d': { span: msg('30 days'), days: 30, bucket: 'day' },
  '90d': { span: msg('90 days'), days: 90, bucket: 'week' },
  all: { span: msg('All time'), days: 0, bucket: 'month' },
} as const satisfies Record<string, { span: string; days: number; bucket: Bucket }>;
export type GrowthRange = keyof typeof GROWTH_RANGES;

export interface Span {
  /** 0 for the beginning of all. */
  from: number;
  to: number;
}

export function spanOf(range: GrowthRange): Span {
  const { days } = GROWTH_RANGES[range];
  const to = Date.now();
  return { from: days && to - days * DAY, to };
}
export const isWithin = (at: number, { from, to }: Span) => at >= from && at <= to;
