import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createBackoff } from './backoff.ts';
import { coalesce } from './coalesce.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('waits grow to the cap, never fall below the floor, and start again after success', () => {
  const longest = createBackoff({ base: 1000, cap: 5000, random: () => 1 });
  expect([longest.next(), longest.next(), longest.next(), longest.next()]).toEqual([1250, 2500, 5000, 6250]);
  longest.reset();
  expect(longest.next()).toBe(1250);

  const shortest = createBackoff({ base: 1000, factor: 1.6, cap: 5000, floor: 800, random: () => 0 });
  expect([shortest.next(), shortest.next(), shortest.next()]).toEqual([800, 1200, 1920]);

  const exact = createBackoff({ steps: [2000, 5000], spread: 0 });
  expect([exact.next(), exact.next(), exact.next()]).toEqual([2000, 5000, 5000]);
});

test('a burst runs once, counted from its first call; a flush runs it at once and not again', () => {
  const run = vi.fn();
  const save = coalesce(run, 200);
  save.request();
  vi.advanceTimersByTime(150);
  save.request();
  vi.advanceTimersByTime(50);
  expect(run).toHaveBeenCalledTimes(1);

  save.request();
  save.flush();
  save.flush();
  vi.advanceTimersByTime(1000);
  expect(run).toHaveBeenCalledTimes(2);
});
