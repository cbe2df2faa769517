/*
 * Checks how chatters are ranked, which ranks and bots pass, and when a cooldown holds. The
 * cooldown test runs on its own clock, so its steps build on each other and must stay in order.
 */
import { expect, it, test } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { line } from '../../../test/hub.ts';
import { isExemptBot, makeCooldowns, meetsPermission, rankOf } from './index.ts';

test.each<[Partial<ShownMessage>, number]>([
  [{}, 1],
  [{ platform: 'youtube' }, 0],
  [{ platform: 'kick', isFollower: true }, 1],
  [{ role: 'VIP' as 'vip' }, 2],
  [{ isVip: true, platform: 'kick' }, 0],
  [{ isSubscriber: true }, 2],
  [{ badges: { moderator: '1' } as never }, 3],
  [{ isMod: true, role: 'sub' }, 3],
  [{ isBroadcaster: true }, 4],
])('%o ranks %i', (fields, rank) => {
  expect(rankOf(line(fields as object))).toBe(rank);
});

test('who may use what', () => {
  expect(rankOf(line(), { assumeTwitchFollows: false })).toBe(0);
  expect(meetsPermission(line({ role: 'sub' }), 'mod')).toBe(false);
  expect(meetsPermission(line({ role: 'mod' }), 'mod')).toBe(true);
  // None of these is a key of the rank table, so each asks for rank 0. 'constructor' is there
  // because every plain object inherits it, and a bare lookup would find a function.
  for (const unknown of ['vip', '', undefined, 'constructor']) {
    expect(meetsPermission(line({ platform: 'youtube' }), unknown)).toBe(true);
  }
  expect(isExemptBot(line({ displayName: ' NightBot ' }))).toBe(true);
  expect(isExemptBot(line({ user: 'MyBot' }), { botLogin: 'mybot' })).toBe(true);
  expect(isExemptBot(line())).toBe(false);
});

it('lets everybody wait, a viewer longer, and nobody for a clock that was put back', () => {
  let now = 1_000_000;
  const cooldowns = makeCooldowns(() => now);
  const waits = (user: string) => cooldowns.onCooldown('!a', user, 30, 60);
  expect(waits('Ann')).toBe(false);
  cooldowns.markFired('!a', 'Ann');
  now += 29_900;
  expect([waits('ann'), waits('Bob')]).toEqual([true, true]);
  // Now exactly 30 s have passed: the shared wait is over for Bob, while Ann's own 60 s still run.
  now += 100;
  expect([waits('ann'), waits('Bob')]).toEqual([true, false]);
  // The last use now lies in the future, which counts as no wait.
  now -= 3_600_000;
  expect(waits('Ann')).toBe(false);
  expect(cooldowns.onCooldown('!a', 'Ann', 'x', -5)).toBe(false);
});
