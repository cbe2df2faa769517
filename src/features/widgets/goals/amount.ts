import { dollars } from '#shared/dollars.ts';
import type { Goal } from '#shared/settings/goals.ts';
import { formatNumber } from '../../../i18n/index.ts';

/** What a goal counts. Tips are counted in dollars, with their cents, unless there are none. */
export const goalAmount = ({ type }: Pick<Goal, 'type'>, value: number) =>
  type === 'donations'
    ? formatNumber(value, dollars(Number.isInteger(value) ? 0 : 2))
    : formatNumber(Math.round(value));
