/*
 * Checks which viewers `timeoutChatter` can name to their platform, and with what arguments, by
 * recording the calls.
 */
import { expect, it } from 'vitest';
import { line } from '../../../test/hub.ts';
import { createCrossPlatform } from './timeoutChatter.ts';

it('times out on every platform that can', async () => {
  const timeouts: unknown[] = [];
  const timeoutUser = async (...args: unknown[]) => timeouts.push(args);
  const { timeoutChatter } = createCrossPlatform({
    twitch: { timeoutUser } as never,
    timeoutOnKick: timeoutUser,
  });
  const lost = (platform: string, fields = {}) => timeoutChatter(platform, line(fields), 60, 'lost');
  expect([
    await lost('twitch', { userName: 'alice' }),
    await lost('kick', { userId: '7', channelId: 'second' }),
    await lost('kick'),
    await lost('tiktok', { userId: '7' }),
  ]).toEqual([true, true, false, false]);
  // Twitch is given the name, Kick the id as a number and the channel. The two false answers must
  // not have led to a call.
  expect(timeouts).toEqual([
    ['alice', 60, 'lost'],
    [7, 60, 'lost', 'second'],
  ]);
});
