/*
 * Runs the uptime and timeout calls against stubs for four platforms, TikTok standing for one that
 * supports neither.
 */
import { expect, it } from 'vitest';
import { line } from '../../../test/hub.ts';
import { createCrossPlatform } from './crossPlatform.ts';

it('answers commands on every platform that can tell', async () => {
  const timeouts: unknown[] = [];
  // Twitch and Kick share this recorder, so one list shows the arguments and order of both.
  const timeoutUser = async (...args: unknown[]) => timeouts.push(args);
  const ago = (minutes: number) => Date.now() - minutes * 60_000;
  const { getUptimeMs, timeoutChatter } = createCrossPlatform({
    twitch: {
      timeoutUser,
      getStream: async () => ({ started_at: new Date(ago(10)).toISOString() }),
    } as never,
    youtubeChat: () => ({ startedAt: ago(5) }),
    // A start time alone is not enough: with live false, the uptime must be 0.
    kickStats: () => ({ live: false, startedAt: ago(3) }) as never,
    timeoutOnKick: timeoutUser,
  });
  // Rounding down absorbs the milliseconds that pass between stub and check.
  const minutes = async (platform: string) => Math.floor((await getUptimeMs(platform)) / 60_000);
  expect(await Promise.all(['twitch', 'youtube', 'kick', 'tiktok'].map(minutes))).toEqual([10, 5, 0, 0]);

  const lost = (platform: string, fields = {}) => timeoutChatter(platform, line(fields), 60, 'lost');
  expect([
    await lost('twitch', { userName: 'alice' }),
    await lost('kick', { userId: '7', channelId: 'second' }),
    await lost('kick'),
    await lost('tiktok', { userId: '7' }),
  ]).toEqual([true, true, false, false]);
  // Kick gets the id '7' as a number, and the refused calls leave no entry.
  expect(timeouts).toEqual([
    ['alice', 60, 'lost'],
    [7, 60, 'lost', 'second'],
  ]);
});
