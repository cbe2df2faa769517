/*
 * Feeds raw variants to sanitizeAlertBoxVariants and checks what is kept, replaced or dropped.
 */
import { expect, test } from 'vitest';
import { sanitizeAlertBoxVariants } from './alertBox.ts';

/**
 * The id is needed: a variant with an empty one is dropped.
 */
const platformsOf = (fields: object) => sanitizeAlertBoxVariants([{ id: 'v', ...fields }])?.[0]?.platforms;

// A "*" outweighs the names beside it, and a list without any known platform becomes "*" too.
test.each([
  [{ platforms: ['TWITCH', 'Kick', 'twitch'] }, ['twitch', 'kick']],
  [{ platforms: ['kick', '*'] }, ['*']],
  [{ platforms: ['rumble', 'kofi', 'myspace'] }, ['rumble', 'kofi']],
  [{ platforms: ['myspace'] }, ['*']],
  [{ platform: 'kick' }, ['kick']],
  [{}, ['*']],
])('platforms of %o', (fields, expected) => {
  expect(platformsOf(fields)).toEqual(expected);
});

// "Follow" with its capital is no known event type and falls back to "*". Platforms and variants
// are settings of the section but not of the look, so they go from the overrides like junk.
test('a variant overrides the look alone, each setting cleaned like the section', () => {
  const overrides = { width: '700', titleColor: 5, platforms: { kick: false }, variants: [], junk: 1 };
  expect(
    sanitizeAlertBoxVariants([{ id: 'v', eventType: 'Follow', minAmount: -5, maxAmount: 2.5, overrides }]),
  ).toEqual([
    {
      id: 'v',
      label: '',
      platforms: ['*'],
      eventType: '*',
      enabled: true,
      minAmount: 0,
      maxAmount: 2.5,
      overrides: { width: 700 },
    },
  ]);
});

test('the variant that older versions made by themselves goes, unless the streamer changed it', () => {
  const overrides = {
    titleTemplate: '{user}',
    messageTemplate: 'followed on {platform}',
    soundPreset: 'sparkle',
    titleColor: '#53fc18',
    accentColor: '#53fc18',
  };
  const made = {
    id: 'kick-follow',
    label: 'Kick Follow',
    eventType: 'follow',
    platforms: ['kick'],
    overrides,
  };
  // Each differs from the generated variant in one setting, which is enough to be kept.
  const changed = [
    { ...made, enabled: false },
    { ...made, overrides: { ...overrides, accentColor: '#ffffff' } },
  ];
  expect(sanitizeAlertBoxVariants([made, ...changed])).toHaveLength(2);
});
