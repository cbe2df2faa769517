/*
 * Pins down, in tables, which platforms a goal waits for in vain, which type a new goal gets and
 * what it is called. The expected values follow from the table of telling platforms in choices.ts.
 */
import { expect, test } from 'vitest';
import { goal } from '#shared/settings/goals.ts';
import { firstType, mutePlatforms, usualTitle } from './choices.ts';

// One telling platform is enough for `any`, while a named platform is judged even if it is not
// connected.
test.each([
  ['bits', 'youtube', ['twitch'], ['youtube']],
  ['bits', 'any', ['youtube', 'kick'], ['youtube', 'kick']],
  ['bits', 'any', ['youtube', 'twitch'], []],
  ['subs', 'youtube', [], []],
  ['tiktok_coins', 'youtube', ['youtube', 'tiktok'], ['youtube']],
  ['donations', 'any', ['twitch'], []],
  ['donations', 'twitch', ['twitch'], ['twitch']],
  ['viewers', 'facebook', [], ['facebook']],
  ['viewers', 'any', ['facebook', 'kick'], []],
  ['follows', 'any', [], []],
] as const)('%s from %s, with %o connected, wait in vain for %o', (type, platform, connected, mute) => {
  expect(mutePlatforms({ ...goal.defaults, type, platform }, connected)).toEqual(mute);
});

// With nothing connected no platform is mute, so the first type passes. Facebook fails each type
// before donations.
test.each([
  [[], 'follows'],
  [['youtube', 'kick'], 'follows'],
  [['youtube'], 'subs'],
  [['facebook'], 'donations'],
] as const)('with %o, a new goal counts %s', (connected, type) => {
  expect(firstType(connected)).toBe(type);
});

// TikTok tells of no subs and is ignored, which leaves YouTube and its members. Adding Twitch
// brings back the common word.
test.each([
  ['subs', ['youtube', 'tiktok'], 'Member goal'],
  ['gift_subs', ['youtube'], 'Gifted membership goal'],
  ['gift_subs', ['youtube', 'twitch'], 'Gifted sub goal'],
  ['likes', ['youtube'], 'Like goal'],
] as const)('%s from %o are called as these platforms call them', (type, connected, title) => {
  expect(usualTitle(type, connected)).toBe(title);
});
