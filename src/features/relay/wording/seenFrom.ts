import { formatTime, t } from '../../../i18n/index.ts';

/** When what a page shows was true, as it gets nothing newer. */
export const seenFrom = (at: number) =>
  t('What you see is from {time}.', { time: formatTime(at, { timeStyle: 'medium' }) });
