/*
 * Turns a moment into a short date and time without a year.
 */
import { formatDateTime } from '../../../i18n/index.ts';

const DAY_AND_TIME = { month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const;

export const whenText = (at: string | number) => formatDateTime(at, DAY_AND_TIME);
