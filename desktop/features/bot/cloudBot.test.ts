/*
 * Drives createCloudBot through one sign-in on fake timers: a good answer, an unreachable service,
 * an expired answer, a plain failure, then the settings upload. Each step builds on the coverage
 * the one before it left, so their order matters.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { t } from '../../../src/i18n/node.ts';
import type { CloudRequest } from '../../connectors/cloudLink/index.ts';
import { createCloudBot } from './cloudBot.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('stands down where the account’s bot answers, until nobody has heard of it for a while', async () => {
  const relay = {
    ...structuredClone(DEFAULTS.relay),
    cloud: { url: '', email: '', token: 'mine', account: '' },
  };
  const settings = structuredClone(DEFAULTS.settings);
  settings.sendaroBot.autoMod.ai.apiKey = 'sk-secret';
  const asked: CloudRequest[] = [];
  // Only twitch may come out covered: kick is 1 rather than true, and tiktok isn't among the
  // platforms the bot asks about.
  const covered = { ok: true, running: true, covers: { twitch: true, kick: 1, tiktok: true } };
  let answer: { status: number; body: unknown } = { status: 200, body: covered };
  const cloud = {
    status: () => ({ signedIn: true }),
    forward: async (request: CloudRequest) => {
      asked.push(request);
      return answer;
    },
  };
  const bot = createCloudBot({ store: { relay, settings }, cloud, t });
  expect(bot.covers('twitch')).toBe(false);
  bot.start();
  await vi.advanceTimersByTimeAsync(0);
  expect(['twitch', 'kick', 'tiktok'].map(bot.covers)).toEqual([true, false, false]);

  answer = { status: 502, body: { error: 'offline' } };
  // The polls at 30, 60 and 90 s all get the 502, which keeps the first answer; without a ttlSec
  // that one counts for 120 s.
  await vi.advanceTimersByTimeAsync(90_000);
  expect([bot.covers('twitch'), bot.status().error]).toEqual([true, 'offline']);
  // Now 130 s after the last good answer, so it no longer counts.
  await vi.advanceTimersByTimeAsync(40_000);
  expect(bot.status()).toMatchObject({ covers: [], running: false });

  answer = { status: 500, body: null };
  await bot.refresh();
  expect(bot.status().error).toBe('Sendaro Cloud answered 500.');
  bot.stop();

  await bot.copySettings();
  const { path, body } = asked.at(-1)!;
  expect(path).toBe('/api/bot/import');
  // The rest of autoMod must survive while its ai part, with the key, is left out.
  expect(body).toHaveProperty('sendaroBot.autoMod.permitRole');
  expect(JSON.stringify(body)).not.toMatch(
    /sk-secret|"account"|"platforms":\{"twitch":true,"tiktok":true,"kick":true,"youtube":true,"instagram"/,
  );
});
