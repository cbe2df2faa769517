import { expect, test } from 'vitest';
import { atHour, atMinute, halfDay, monthDays, onDay } from './calendar.ts';

test('a month begins on the Monday on or before its first day', () => {
  const first = (year: number, month: number) => monthDays(year, month)[0]?.toDateString();
  expect(first(2024, 3)).toBe('Mon Apr 01 2024');
  expect(first(2024, 8)).toBe('Mon Aug 26 2024');
  expect(new Set(monthDays(2024, 9).map(String)).size).toBe(42);
});

test.each([
  [12, false, 0],
  [12, true, 12],
  [1, true, 13],
  [0, true, 12],
  [0, false, 0],
  [13, false, 0],
  [Number.NaN, true, 12],
])('%s o’clock with PM %s is hour %i', (hour, isPm, hours) => {
  const at = atHour(new Date(2024, 0, 31, 9, 5), hour, isPm);
  expect(at.getHours()).toBe(hours);
  expect(halfDay(at).isPm).toBe(isPm);
});

test('another day keeps the time, another minute the hour', () => {
  const at = new Date(2024, 0, 31, 9, 5);
  expect(onDay(at, new Date(2024, 1, 29))).toEqual(new Date(2024, 1, 29, 9, 5));
  expect(atMinute(at, 75)).toEqual(new Date(2024, 0, 31, 9, 59));
});
