/*
 * Checks that rules and test events agree: a rule gets only types its platforms can send, and the
 * sample made for a rule is one that this rule matches. Most cases start from a Kick raid, so a
 * result that differs shows what the rule or the platform forced.
 */
import { expect, test } from 'vitest';
import { matchAlertVariant } from '#shared/alertRules.ts';
import { normalize } from '../../../../../desktop/platforms/normalize.ts';
import { sampleEvent } from './testAlert.ts';
import { findRule, newRule, pressPlatform, typeFor } from './variants.ts';

test('a test for another platform takes a type that it can send', () => {
  expect(typeFor(['tiktok'], 'gift')).toBe('gift');
  expect(typeFor(['tiktok'], 'raid')).toBe('follow');
  // YouTube has no follow, so the first type in its list is taken.
  expect(typeFor(['youtube'], 'follow')).toBe('gift');
});

test('a new rule is for one platform and type, and is found again', () => {
  const rule = newRule('twitch', 'raid');
  expect(rule).toMatchObject({ label: 'Twitch Raid', platforms: ['twitch'], eventType: 'raid' });
  expect(findRule([rule], 'twitch', 'raid')).toBe(rule);
  // The lookup wants the very same platforms: a rule for Twitch and Kick is not the rule for
  // Twitch.
  expect(findRule([{ ...rule, platforms: ['twitch', 'kick'] }], 'twitch', 'raid')).toBeUndefined();
});

// The picked platform is tried first where the rule allows any. Kick can't send a cheer, so the
// first that can, Twitch, stands in; a raid stays with Kick.
test.each([
  [['*'], 'cheer', 'cheer from twitch'],
  [['kick', 'tiktok'], 'gift', 'gift from tiktok'],
  [['tiktok'], '*', 'follow from tiktok'],
  [['youtube'], 'gift', 'virtual_gift from youtube'],
  [['*'], '*', 'raid from kick'],
] as const)('a rule for %o and "%s" is tried with a %s', (platforms, eventType, expected) => {
  const rule = { ...newRule('kick', 'raid'), platforms: [...platforms], eventType };
  const { type, platform } = sampleEvent({ platform: 'kick', type: 'raid', user: '' }, rule);
  expect(`${type} from ${platform}`).toBe(expected);
});

test.each(['raid', 'gift', 'gift_sub', 'cheer', 'tip', 'superchat'] as const)(
  'a %s is tried in the size that its rule asks for',
  eventType => {
    // A maximum of 0 means no limit. The usual raid of 38 becomes 3 in the first range and 1000 in
    // the second.
    for (const [minAmount, maxAmount] of [[1, 3] as const, [1000, 0] as const]) {
      const rule = { ...newRule('kick', 'raid'), platforms: ['*'], eventType, minAmount, maxAmount };
      const event = sampleEvent({ platform: 'kick', type: 'raid', user: '' }, rule);
      // The preview draws it as it is.
      for (const seen of [event, normalize({ ...event })]) expect(matchAlertVariant([rule], seen)).toBe(rule);
    }
  },
);

// Taking away the last platform, or "*" itself, falls back to Kick. TikTok replaces "*" and turns
// the raid into a follow.
test.each([
  [['kick'], 'twitch', ['kick', 'twitch'], 'raid'],
  [['kick'], 'kick', ['kick'], 'raid'],
  [['kick'], '*', ['*'], 'raid'],
  [['*'], '*', ['kick'], 'raid'],
  [['*'], 'tiktok', ['tiktok'], 'follow'],
])('a rule for %o, pressed "%s", is for %o', (platforms, pressed, next, eventType) => {
  expect(pressPlatform({ ...newRule('kick', 'raid'), platforms }, pressed)).toEqual({
    platforms: next,
    eventType,
  });
});
