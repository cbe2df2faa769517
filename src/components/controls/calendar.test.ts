/*
 * Pins down the date arithmetic of the calendar in local time: the month grid, typed hours and
 * minutes, and steps that must not leave their half of the day.
 */
import { expect, test } from 'vitest';
import { atHour, atMinute, halfDay, hourBeside, monthDays, onDay } from './calendar.ts';

// Months count from 0. September 2024 begins on a Sunday, so its grid reaches six days back.
test('a month begins on the Monday on or before its first day', () => {
  const first = (year: number, month: number) => monthDays(year, month)[0]?.toDateString();
  expect(first(2024, 3)).toBe('Mon Apr 01 2024');
  expect(first(2024, 8)).toBe('Mon Aug 26 2024');
  expect(new Set(monthDays(2024, 9).map(String)).size).toBe(42);
});

// Without PM, 12 wraps to 0, while 13 and more ignore the switch. 24 is cut to 23, and NaN falls
// back to 12.
test.each([
  [12, false, 0],
  [12, true, 12],
  [1, true, 13],
  [0, true, 0],
  [0, false, 0],
  [13, false, 13],
  [20, true, 20],
  [24, false, 23],
  [Number.NaN, true, 12],
])('%s o’clock with PM %s is hour %i', (hour, isPm, hours) => {
  expect(atHour(new Date(2024, 0, 31, 9, 5), hour, isPm).getHours()).toBe(hours);
});

// 23 steps on to 12, not into the next day.
test('an hour on or back stays in its half of the day', () => {
  for (let hour = 0; hour < 24; hour++) {
    const at = new Date(2024, 0, 31, hour, 5);
    const next = hourBeside(at, 1);
    expect(halfDay(next).isPm).toBe(halfDay(at).isPm);
    expect(next.getHours() % 12).toBe((hour + 1) % 12);
    expect(hourBeside(next, -1)).toEqual(at);
  }
});

// 75 minutes stop at 59 and don't roll over into 10:15.
test('another day keeps the time, another minute the hour', () => {
  const at = new Date(2024, 0, 31, 9, 5);
  expect(onDay(at, new Date(2024, 1, 29))).toEqual(new Date(2024, 1, 29, 9, 5));
  expect(atMinute(at, 75)).toEqual(new Date(2024, 0, 31, 9, 59));
});
