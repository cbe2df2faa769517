/*
 * Checks that limits are shown and saved no faster than their platform allows, and that a platform
 * with nothing saved gets the usual limit.
 */
import { expect, test } from 'vitest';
import { leastSeconds, rateOf, withRate } from './rates.ts';

const rule = (maxMessages: number, perSeconds: number) => ({
  maxMessages,
  perSeconds,
  queueMax: 5,
  onDrop: 'newest' as const,
});

test('limits show and save with the floors of their platform', () => {
  const saved = { twitch: rule(20, 3), youtube: rule(5, 30) };
  // Here only the seconds give way, 3 to 6. For youtube both numbers change, from 5 in 30 to 1 in
  // 60.
  expect(rateOf(saved, 'twitch')).toEqual(rule(20, 6));
  expect(rateOf(saved, 'youtube')).toEqual(rule(1, 60));
  expect(rateOf(saved, 'kick')).toEqual({ ...rule(10, 30), queueMax: 50 });
  expect(withRate(saved, 'twitch', { queueMax: 9 })).toEqual({ ...rule(20, 6), queueMax: 9 });
  expect(withRate({}, 'twitch', { maxMessages: 20, perSeconds: 1 })).toMatchObject({ perSeconds: 6 });
  expect([leastSeconds('twitch', 20), leastSeconds('kick', 20), leastSeconds('youtube', 1)]).toEqual([
    6, 1, 60,
  ]);
});
