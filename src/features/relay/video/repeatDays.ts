import type { VideoSchedule } from '#shared/relay/videoStartTimes.ts';
import { zoneOk } from '#shared/zonedTime.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { formatDate, formatTime, t } from '../../../i18n/index.ts';

export const EVERY_DAY = [0, 1, 2, 3, 4, 5, 6];

/** A Sunday: the names of the days come from the reader's language. */
const SUNDAY = Date.UTC(2024, 0, 7, 12);
const DAY_MS = 86_400_000;
const dayName = (day: number) => formatDate(SUNDAY + day * DAY_MS, { weekday: 'long', timeZone: 'UTC' });

/** "Every weekday", "Every Monday and Friday"; empty for what happens once. */
export function repeatDaysText(days: readonly number[]): string {
  const sorted = days.toSorted((a, b) => a - b);
  switch (sorted.join('')) {
    case '':
      return '';
    case '0123456':
      return t('Every day');
    case '12345':
      return t('Every weekday');
    case '06':
      return t('Every weekend');
    default:
      return t('Every {days}', { days: formatList(sorted.map(dayName)) });
  }
}

/** "8:00 PM", by the clock of its own zone, as its days are. Whose clock shows another hour is told which zone that is. */
export function timeOfDayText({ startAt, tz }: Pick<VideoSchedule, 'startAt' | 'tz'>): string {
  const clock = { hour: 'numeric', minute: '2-digit', timeZone: zoneOk(tz) ? tz : undefined } as const;
  const isElsewhere = formatTime(startAt, clock) !== formatTime(startAt);
  return formatTime(startAt, isElsewhere ? { ...clock, timeZoneName: 'short' } : clock);
}

/** With days, a time that has passed means the next such day; the relay finds the right one of them. */
export function startOf(picked: number, days: readonly number[], now = Date.now()): number {
  const start = new Date(picked);
  if (days.length === 0) return picked;
  while (start.getTime() <= now) start.setDate(start.getDate() + 1);
  // Its first start, and not only the day that was picked.
  while (!days.includes(start.getDay())) start.setDate(start.getDate() + 1);
  return start.getTime();
}

export const repeats = ({ days }: Pick<VideoSchedule, 'days'>) => days.length > 0;
