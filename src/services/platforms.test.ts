/*
 * Drives a platform list through its polling on a fake clock, with a scripted `ask` that answers,
 * fails, then answers with nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { builtInViews } from '#shared/platforms/platformViews.ts';
import { createPlatformList } from './platforms.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('everybody who looks shares one request per period, and a failure keeps what was known', async () => {
  const views = builtInViews(text => text);
  const ask = vi
    .fn()
    .mockResolvedValueOnce(views)
    .mockRejectedValueOnce(new Error('gone'))
    .mockResolvedValue([]);
  const list = createPlatformList(ask);
  const stops = [list.subscribe(() => {}), list.subscribe(() => {})];
  await vi.advanceTimersByTimeAsync(0);
  expect(ask).toHaveBeenCalledTimes(1);
  expect(list.now()).toBe(views);

  // The request at 15 s is rejected and the one at 30 s brings an empty list. Neither replaces the
  // first answer, so `now` still gives the very same array.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(ask).toHaveBeenCalledTimes(3);
  expect(list.now()).toBe(views);

  for (const stop of stops) stop();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(ask).toHaveBeenCalledTimes(3);
});
