/*
 * Checks which messages `triggerMatches` accepts for a trigger's type and parameters, mostly with
 * tables of examples. Each case goes through `matches`, which builds a trigger, lets `seenFrom`
 * read the message and returns the verdict. Who wrote the message plays no part, since `isFor` and
 * `isMeant` are not called.
 */
import { expect, test } from 'vitest';
import type { TriggerTypeId } from '#shared/actions/triggerTypes.ts';
import { event, line } from '../../../test/hub.ts';
import { seenFrom, triggerMatches } from './matching.ts';

/**
 * `seenFrom` leaves `patterns` empty and nothing fills it here, so a `chat_regex` case can match
 * only with a blank expression.
 */
const matches = (type: string, params: object, message: object) =>
  triggerMatches({ id: 't', type, params: { ...params } }, seenFrom({ ...message }));

const command = (word: string, text: string, matchMode = 'start') =>
  matches('chat_command', { command: word, platform: 'any', matchMode }, line({ text }));

test.each([
  [
    'discord',
    ['!discord', '  !Discord now'],
    ['!discordia', '!discord, please', '!!discord', 'say !discord', 'discord'],
  ],
  ['!so me', ['!so  me please', '!SO me'], ['!so meat', '!some', '!so']],
  ['🎉', ['!🎉'], ['!🎉🎉', '']],
  ['', [], ['!', '!x']],
])('"%s" is called by %j, and not by %j', (word, yes, no) => {
  // Filtering keeps the texts that got the wrong answer, so a failure lists them instead of a bare
  // true or false.
  expect(yes.filter(text => !command(word, text))).toEqual([]);
  expect(no.filter(text => command(word, text))).toEqual([]);
});

test('a command is found anywhere, or as the whole line', () => {
  // The full stop may follow the word, but a letter on either side makes it another word. That
  // goes for `é` too, so letters outside ASCII count.
  const found = ['join via !discord.', '!discord', 'x!discord', '!discordé'].map(text =>
    command('discord', text, 'anywhere'),
  );
  expect(found).toEqual([true, true, false, false]);
  // Outer blanks and capitals are forgiven in an exact match; a further word is not.
  expect([' !Discord ', '!discord now'].map(text => command('discord', text, 'exact'))).toEqual([
    true,
    false,
  ]);
});

/**
 * 500 yen in micros. The rows below place its worth between 3 and 5 dollars, and its tier at 2
 * when the event brings tier 0.
 */
const superChat = event('superchat', { platform: 'youtube', amountMicros: 500_000_000, currency: 'JPY' });
/**
 * It is on the vertical canvas, so a trigger that names no canvas must refuse it.
 */
const scene = event('obs_scene_changed', {
  platform: 'obs' as never,
  obsScene: 'Game',
  obsCanvas: 'vertical',
});

// Each row holds type, parameters, message and verdict. Some guard a choice between two fields: a
// renamed reward still matches by its id, and Kick's `quantity` of 2 beats the `5x` in `value`.
// `constructor` stands for a type name that plain objects inherit.
test.each<[TriggerTypeId, object, object, boolean]>([
  ['chat_contains', { contains: ' Hello ', platform: 'Twitch' }, line({ text: 'oh HELLO' }), true],
  ['chat_contains', { contains: 'すごい！' }, line({ text: 'それはすごい！' }), true],
  ['chat_contains', { contains: '888' }, line({ text: '８８８８' }), true],
  ['chat_contains', { platform: 'kick' }, line(), false],
  ['chat_contains', {}, event('follow'), false],
  ['chat_regex', { regex: '' }, line(), true],
  [
    'twitch_redeem',
    { rewardId: 'r1', rewardTitle: 'Hydrate' },
    event('reward', { rewardId: 'r1', rewardTitle: 'New' }),
    true,
  ],
  [
    'twitch_redeem',
    { rewardTitle: 'hydrate ' },
    event('reward', { rewardId: 'r1', rewardTitle: 'Hydrate' }),
    true,
  ],
  ['twitch_redeem', { rewardTitle: 'Hydrate' }, event('reward', { rewardTitle: 'Stretch' }), false],
  ['twitch_gift', { minCount: 5 }, event('gift', { value: '5x' }), true],
  ['twitch_cheer', { minBits: 100 }, event('cheer', { value: '99' }), false],
  ['twitch_raid', { minViewers: 5 }, event('raid', { value: 5 }), true],
  ['twitch_raid', { minViewers: 6 }, event('raid', { value: 5 }), false],
  ['tiktok_gift_exact', { giftName: 'rose' }, event('gift', { platform: 'tiktok', giftName: 'Rose' }), true],
  ['youtube_superchat', { minUsd: 3 }, superChat, true],
  ['youtube_superchat', { minUsd: 5 }, superChat, false],
  ['youtube_superchat_tier', { minTier: 3 }, { ...superChat, tier: 3 }, true],
  ['youtube_superchat_tier', { minTier: 2 }, { ...superChat, tier: 0 }, true],
  ['youtube_superchat_tier', { minTier: 3 }, { ...superChat, tier: 0 }, false],
  ['youtube_gift', {}, event('gift', { platform: 'youtube' }), true],
  ['kick_gift_subs', { minCount: 3 }, event('gift', { platform: 'kick', value: '5x', quantity: 2 }), false],
  ['stream_online', {}, event('stream_online', { platform: 'kick' }), true],
  [
    'goal_progress',
    { goalId: 'g', minPercent: 50 },
    event('goal_progress', { goalId: 'g', percent: 50 }),
    true,
  ],
  ['goal_complete', { goalId: 'g' }, event('goal_complete', { goalId: 'h' }), false],
  [
    'timer_finished',
    { timer: 'tm-1' },
    event('timer_finished', { timerName: 'Break', timerId: 'tm-1' }),
    true,
  ],
  ['platform_live', { platform: 'Kick' }, event('platform_live', { platform: 'kick' }), true],
  ['obs_scene_changed', { scene: 'game', canvas: 'any' }, scene, true],
  ['obs_scene_changed', { scene: 'game' }, scene, false],
  [
    'relay_destination_dropped',
    { platform: 'youtube' },
    event('relay_destination_dropped', { platform: 'relay' as never, relayPlatform: 'kick' }),
    false,
  ],
  ['manual', {}, event('manual'), false],
  ['constructor' as TriggerTypeId, {}, event('follow'), false],
])('%s with %j takes %j: %s', (type, params, message, expected) => {
  // `toBe` is strict: a type without a test has to give false, not undefined.
  expect(matches(type, params, message)).toBe(expected);
});
