import { msg, t } from '../../../i18n/index.ts';
import { DAY } from '../formats.ts';

/** What the overview can look back on. `slot`: how much a point of the small lines stands for. */
export const RANGES = {
  '7d': {
    days: 7,
    slot: DAY,
    span: msg('7 days'),
    period: msg('the last 7 days'),
    before: msg('the 7 days before'),
  },
  '30d': {
    days: 30,
    slot: DAY,
    span: msg('30 days'),
    period: msg('the last 30 days'),
    before: msg('the 30 days before'),
  },
  '90d': {
    days: 90,
    slot: 7 * DAY,
    span: msg('90 days'),
    period: msg('the last 90 days'),
    before: msg('the 90 days before'),
  },
} as const;
export type RangeKey = keyof typeof RANGES;

/** How the sentences of the page name the range, and the time of the same length before it. */
export const labelsOf = (range: RangeKey) => {
  const { span, period, before } = RANGES[range];
  return { span: t(span), period: t(period), before: t(before) };
};
export type Labels = ReturnType<typeof labelsOf>;
