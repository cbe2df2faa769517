/*
 * Sends partial, outdated or malformed settings through `sendaroBot` and checks what is left. The
 * table shows that only sent settings come back, clamped or repaired; the tests after it cover the
 * parts that fill themselves up: built-in and own commands, timers and points.
 */
import { expect, test } from 'vitest';
import { sendaroBot } from './index.ts';

test.each([
  [{ enabled: 0 }, { enabled: true }],
  [{ logMax: 5 }, { logMax: 20 }],
  [{ logMax: 99.9 }, { logMax: 99 }],
  [{ logMax: 'many' }, { logMax: 200 }],
  [{ platforms: { kick: 0, facebook: true } }, { platforms: { kick: false } }],
  [
    { rateLimits: { twitch: { maxMessages: 500 }, facebook: { maxMessages: 5 } } },
    { rateLimits: { twitch: { maxMessages: 100, perSeconds: 30, queueMax: 50, onDrop: 'newest' } } },
  ],
  [{ commandsPage: { enabled: false, name: 'ab', url: '' } }, { commandsPage: { enabled: false } }],
  [
    { commandsPage: { url: 'https://sendaro.app/u/robin/commands?x=1', name: 'robin' } },
    { commandsPage: { name: 'robin' } },
  ],
  [{ autoMod: { ai: { apiKey: '  ' } } }, { autoMod: { ai: {} } }],
  [{ autoMod: { ai: { apiKey: 'k' } } }, { autoMod: { ai: { apiKey: 'k' } } }],
  [
    { autoMod: { blockRepeat: { timeoutSec: 0, exempt: 'vip', minLength: 5 } } },
    { autoMod: { blockRepeat: { timeoutSec: 1, exempt: 'none' } } },
  ],
  [
    { autoMod: { escalation: { steps: [{ action: 'scold' }] } } },
    { autoMod: { escalation: { steps: [{ action: 'delete', timeoutSec: 60, message: '' }] } } },
  ],
])('%o', (sent, kept) => {
  // `toEqual` treats an undefined member like a missing one, but a default that slipped in would
  // fail: `{ logMax: 5 }` must give 20, the lower bound, and nothing else.
  expect(sendaroBot(sent)).toEqual(kept);
});

test('built-in commands fall back to their own defaults', () => {
  const kept = sendaroBot({
    commands: {
      points: { name: '  ', cooldownSec: 0, platforms: { kick: false } },
      rank: { aliases: [] },
      clip: { platforms: { kick: true } },
      hack: { name: '!hack' },
    },
  })!.commands!;
  expect(Object.keys(kept).sort()).toEqual(['clip', 'points', 'rank']);
  expect(kept.points).toMatchObject({
    name: '!points',
    aliases: ['!balance'],
    cooldownSec: 0,
    platforms: { twitch: true, kick: false },
  });
  // An empty list is a choice and stays empty; missing aliases, as for `points`, bring the default
  // back.
  expect(kept.rank?.aliases).toEqual([]);
  expect(kept.clip).not.toHaveProperty('platforms');
});

test('own commands survive while their name is being retyped', () => {
  const sent = [{ name: ' ', response: 'Hi' }, null, ...Array(250).fill({ id: 'a b', name: '!a' })];
  const kept = sendaroBot({ customCommands: sent })!.customCommands!;
  // 252 items go in. The cut to 200 comes before `null` is dropped, which leaves 199; the other
  // way round there would be 200. Equal ids don't merge.
  expect(kept).toHaveLength(199);
  expect(kept[0]).toMatchObject({ name: '', response: 'Hi', cooldownSec: 5, enabled: true });
  expect(kept[0]?.id).toMatch(/^cmd_[a-z0-9]{7}$/);
  expect(kept[1]?.id).toBe('ab');
});

test('timers', () => {
  const schedule = { enabled: true, days: [3, 3, 9, -1, 'x'], endHour: 30 };
  // The first timer has no `messages`, so its `message` becomes the list. The second has a list,
  // though a blank one, so its `message` is ignored.
  const [older, blank] = sendaroBot({
    timers: [
      { message: 'Follow me', schedule },
      { messages: [' ', ''], message: 'unused' },
    ],
  })!.timers!;
  expect(older).toMatchObject({
    messages: ['Follow me'],
    schedule: { enabled: true, days: [0, 3, 6], startHour: 0, endHour: 24 },
  });
  expect(blank?.messages).toEqual([]);
  expect(blank).not.toHaveProperty('schedule');
});

test('points are saved whole', () => {
  const { points } = sendaroBot({ points: { name: 'gems', ranks: { tiers: [] } } })!;
  expect(points).toMatchObject({ enabled: false, name: 'gems', intervalMin: 5, gambling: { winChance: 45 } });
  expect(points?.ranks?.tiers).toHaveLength(4);
});
