import { expect, test } from 'vitest';
import { zonedTime } from '../zonedTime.ts';
import {
  afterRun,
  checkStartAt,
  newSchedule,
  nextRun,
  sanitizeSchedule,
  type VideoSchedule,
} from './videoStartTimes.ts';

const BERLIN = 'Europe/Berlin';
const at = (text: string) => Date.parse(text);
const iso = (moment: number) => new Date(moment).toISOString().slice(0, 16);
const schedule = (fields: object) => sanitizeSchedule({ ids: ['a'], ...fields }) as VideoSchedule;

test('what is saved is cleaned, and an older schedule takes its time of day from its start', () => {
  const startAt = at('2024-03-25T19:00Z');
  expect(
    schedule({
      id: 'a1B2',
      days: ['1', 3, 3, 7, -1, 2.5],
      tz: BERLIN,
      stopAfterMin: 50_000,
      startAt,
      ids: Array(60).fill('x'),
    }),
  ).toMatchObject({ id: 'a1B2', days: [1, 3], minuteOfDay: 20 * 60, stopAfterMin: 43_200 });
  const odd = schedule({ id: 'abc-def', tz: 'Mars/Olympus', stopAfterMin: -5, startAt });
  expect(odd).toMatchObject({ tz: 'UTC', stopAfterMin: 0, minuteOfDay: 19 * 60 });
  expect(odd.id).toMatch(/^[0-9a-f]{10}$/);
  for (const none of [null, 'text', {}, { startAt: -1 }, { startAt: 9e15 }]) {
    expect(sanitizeSchedule(none)).toBeNull();
  }
});

test.each([
  [2024, 3, 31, 2, 30, BERLIN, '2024-03-31T01:30'],
  [2024, 10, 27, 2, 30, BERLIN, '2024-10-27T01:30'],
  [2024, 3, 10, 2, 30, 'America/New_York', '2024-03-10T07:30'],
  [2024, 11, 3, 1, 30, 'America/New_York', '2024-11-03T05:30'],
  [2024, 6, 1, 0, 5, 'Asia/Kathmandu', '2024-05-31T18:20'],
])('%i-%i-%i %i:%i in %s is %s', (y, m, d, h, min, zone, utc) => {
  expect(iso(zonedTime({ y, m, d, h, min }, zone))).toBe(utc);
});

test('a typed start is checked', () => {
  const now = at('2024-03-20T12:00Z');
  expect(checkStartAt(now - 59_000.4, now)).toBe(now - 59_000);
  expect(() => checkStartAt(now - 61_000, now)).toThrow('has passed');
  expect(() => checkStartAt(now + 60 * 86_400_000 + 1, now)).toThrow('60 days');
  for (const odd of ['abc', 0, undefined]) expect(() => checkStartAt(odd, now)).toThrow('Pick a start time.');
});

test('a repeating one begins on the first of its days, its own included', () => {
  const startAt = at('2024-03-20T19:00:30Z');
  const now = at('2024-03-20T12:00Z');
  const make = (days: number[], ids = ['a']) => newSchedule({ ids, startAt, days, tz: BERLIN }, now);
  expect(make([3, 5]).startAt).toBe(at('2024-03-20T19:00:00Z'));
  expect(make([5]).startAt).toBe(at('2024-03-22T19:00:00Z'));
  expect(make([]).startAt).toBe(startAt);
  expect(() => make([9])).toThrow('Pick the days it repeats on.');
  expect(() => make([3], [])).toThrow('Pick a video to stream.');
});

test('each run moves on to the next, and eight stays eight when the clocks change', () => {
  const once = schedule({ startAt: at('2024-03-25T19:00Z') });
  expect(afterRun(once)).toBeNull();

  const mondays = schedule({ startAt: at('2024-03-25T19:00Z'), days: [1], tz: BERLIN });
  expect(iso(afterRun(mondays, at('2024-03-25T19:07Z'))!.startAt)).toBe('2024-04-01T18:00');
  expect(iso(nextRun(mondays, at('2024-03-25T19:00Z')))).toBe('2024-04-01T18:00');

  // On the night that skips 2:00 it plays at 3:00, and is back at 2:00 the night after.
  let nightly: VideoSchedule | null = schedule({
    startAt: at('2024-03-30T01:00Z'),
    days: [0, 1, 2, 3, 4, 5, 6],
    tz: BERLIN,
  });
  const starts: string[] = [];
  while (nightly && starts.length < 3) {
    starts.push(iso(nightly.startAt));
    nightly = afterRun(nightly, nightly.startAt);
  }
  expect(starts).toEqual(['2024-03-30T01:00', '2024-03-31T01:00', '2024-04-01T00:00']);
});
