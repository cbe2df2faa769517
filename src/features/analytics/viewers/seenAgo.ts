import { formatDate, t } from '../../../i18n/index.ts';
import { DAY, HOUR, MINUTE, WEEK } from '../formats.ts';

/** "just now", "5m ago" up to "6d ago", and a date for what is longer ago; nothing without a time. */
export function seenAgo(at: number) {
  if (!at) return '';
  const age = Date.now() - at;
  if (age < MINUTE) return t('just now');
  if (age < HOUR) return t('{n}m ago', { n: Math.floor(age / MINUTE) });
  if (age < DAY) return t('{n}h ago', { n: Math.floor(age / HOUR) });
  if (age < WEEK) return t('{n}d ago', { n: Math.floor(age / DAY) });
  const isThisYear = new Date(at).getFullYear() === new Date().getFullYear();
  return formatDate(at, { month: 'short', day: 'numeric', year: isThisYear ? undefined : 'numeric' });
}
