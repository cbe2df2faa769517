/*
 * Checks that levels and rules translate both ways: a level's patch is recognized as that level, a
 * changed one as its closest level, and settings outside the levels are left alone.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { CLEANUP_LEVELS, CLEANUP_RULES, levelOf, levelPatch } from './cleanup.ts';

const shown = (rules: Parameters<typeof levelOf>[0]) => {
  const { level, isExact } = levelOf(rules);
  return [level.id, isExact];
};

test('rules are a level as long as all of them are, and the closest one after that', () => {
  for (const level of CLEANUP_LEVELS) expect(shown(levelPatch(level))).toEqual([level.id, true]);
  for (const rules of Object.values(DEFAULTS.settings.tts)) expect(shown(rules)).toEqual(['balanced', true]);

  // Cutting long messages short costs strict one of its 13 points, so it still leads with 12.
  // Without the mention rule and at 150 letters, balanced has 12 and strict 11.
  const strict = levelPatch(CLEANUP_LEVELS[2]!);
  expect(shown({ ...strict, truncateLong: true })).toEqual(['strict', false]);
  // As near to one as to the other: the milder one.
  expect(shown({ ...strict, stripMentions: false, maxLength: 150 })).toEqual(['balanced', false]);
});

test('a level leaves alone what is none of its rules, and a rule reads what older settings lack', () => {
  const kept = ['minLength', 'duplicateWindowSec', 'readUsername'];
  for (const level of CLEANUP_LEVELS) {
    expect(Object.keys(levelPatch(level)).filter(name => kept.includes(name))).toEqual([]);
  }
  // Empty settings still have three rules on, because those count a missing value as on.
  expect(CLEANUP_RULES.filter(({ isOn }) => isOn({})).map(({ id }) => id)).toEqual(['bot', 'emote', 'rep']);
});
