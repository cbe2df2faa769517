/*
 * Turns timestamps and file sizes into short localized labels. Days are compared as calendar days
 * in the reader's own time zone, and the current time is read anew on each call, so a label drawn
 * before midnight stays until it is drawn again.
 */
import { formatDate, formatNumber, formatTime, t } from '../../../i18n/index.ts';

type When = string | number | null | undefined;

const DAY = { month: 'short', day: 'numeric' } as const;
const TIME = { hour: 'numeric', minute: '2-digit' } as const;

export const dayOf = (time: string | number | Date) => new Date(time).toDateString();

/**
 * Steps by calendar date, not by 24 hours, so a clock change does no harm. setDate rolls over
 * months: on 1 March, one day back is the last of February.
 */
function daysBack(days: number) {
  const day = new Date();
  day.setDate(day.getDate() - days);
  return day.toDateString();
}
const isToday = (time: string | number) => dayOf(time) === daysBack(0);
const isYesterday = (time: string | number) => dayOf(time) === daysBack(1);

export function messageTimeLabel(at: When): string {
  // Zero counts as no time too.
  if (!at) return '';
  const time = formatTime(at, TIME);
  if (isToday(at)) return time;
  return isYesterday(at)
    ? t('Yesterday, {time}', { time })
    : t('{date}, {time}', { date: formatDate(at, DAY), time });
}

export function listTimeLabel(at: When): string {
  if (!at) return '';
  if (isToday(at)) return formatTime(at, TIME);
  return isYesterday(at) ? t('Yesterday') : formatDate(at, DAY);
}

export function dayLabel(at: string | number): string {
  if (isToday(at)) return t('Today');
  if (isYesterday(at)) return t('Yesterday');
  const isThisYear = new Date(at).getFullYear() === new Date().getFullYear();
  return formatDate(at, isThisYear ? DAY : { ...DAY, year: 'numeric' });
}

const KB = 1024;
const MB = KB * KB;

export function formatFileSize(bytes: number): string {
  // Never shows 0 KB: 300 bytes round to 0 and are lifted to 1.
  if (bytes < MB) return t('{n} KB', { n: formatNumber(Math.max(1, Math.round(bytes / KB))) });
  // 5.5 MB keeps its decimal, 12 MB has none.
  const digits = bytes < 10 * MB ? 1 : 0;
  const n = formatNumber(bytes / MB, { minimumFractionDigits: digits, maximumFractionDigits: digits });
  return t('{n} MB', { n });
}
