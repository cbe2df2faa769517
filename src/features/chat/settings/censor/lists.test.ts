/*
 * Checks the pure functions that change censor lists: adding a word, adding and removing presets,
 * and editing the built-in one. Several tests compare the result with what the shared censor code
 * does to the same rules, so that the settings and the chat keep the same idea of a match.
 */
import { expect, test } from 'vitest';
import { censorSegments } from '#shared/censor/index.ts';
import {
  CENSOR_DEFAULTS,
  type Censor,
  type CensorRule,
  CLEAN_PRESET,
  rulesAmong,
} from '#shared/settings/censor.ts';
import { activePreset, addPreset, addRuleSafe, changeRules, removePreset } from './lists.ts';

/**
 * Puts the rules into a copy of the built-in preset and switches the censor on, then asks whether
 * any segment of the text was flagged.
 */
const flags = (text: string, rules: CensorRule[]) =>
  censorSegments(text, {
    ...CENSOR_DEFAULTS,
    enabled: true,
    presets: [{ ...CLEAN_PRESET, rules }],
  }).some(({ flagged }) => flagged);

test.each(['shell', 'hello', 'h3ll', 'HELL', 'class', '@ss', 'assess', 'a s s', 'grass'])(
  'a word is refused exactly when chat is censored for it already: %s',
  word => {
    const rules = [
      { from: 'ass', to: 'butt' },
      { from: 'hell', to: 'heck' },
    ];
    const added = addRuleSafe(rules, { from: word, to: '' });
    // The expected answer is asked of the censor itself instead of being listed per word: if
    // "h3ll" is flagged in chat under these two rules, adding it must fail, and if a word passes
    // in chat, adding it must work.
    expect(added.ok).toBe(!flags(word, rules));
    if (!added.ok) expect(added).toMatchObject({ reason: 'covered', by: { from: expect.any(String) } });
  },
);

test('a new word lands in its place of the alphabet, and only "exact" is stored', () => {
  const rules = [
    { from: 'apple', to: '' },
    { from: 'pear', to: '' },
  ];
  // The spaces go but the capital stays, and "Melon" still sorts between "apple" and "pear".
  const added = addRuleSafe(rules, { from: '  Melon ', to: 'fruit', blockSimilar: false });
  expect(added).toEqual({
    ok: true,
    rules: [rules[0], { from: 'Melon', to: 'fruit', blockSimilar: false }, rules[1]],
  });
  expect(addRuleSafe(rules, { from: '  ', to: '' })).toEqual({ ok: false, reason: 'empty' });
});

test('what no longer fits is refused, and pushes nothing out', () => {
  const many = Array.from({ length: 500 }, (_, index) => ({ from: `word${index}`, to: '' }));
  expect(addRuleSafe(many, { from: 'melon', to: '' })).toEqual({ ok: false, reason: 'full' });

  let censor: Censor = CENSOR_DEFAULTS;
  // The defaults count as one list, so 31 additions make 32. `count` stands in for the clock,
  // which gives each preset its own id, from preset_1 to preset_v (31 in base 36).
  for (let count = 1; count < 32; count++) censor = addPreset(censor, 'List', count)!;
  expect(censor.presets).toHaveLength(32);
  expect(addPreset(censor, 'List')).toBeNull();
});

test('a built-in list whose words are changed becomes the streamer’s own, and the others stay', () => {
  const two = addPreset(CENSOR_DEFAULTS, 'Mine', 1)!;
  expect(activePreset(two)).toMatchObject({ name: 'Mine', rules: [] });
  // Adding a preset also made it the active one, so "Mine" is what gets removed here, and the
  // first list left takes over.
  const one = removePreset(two);
  expect(activePreset(one)).toEqual(CLEAN_PRESET);
  // Dropping the first rule leaves its word missing from the built-in set, and that word is what
  // `removed` has to record.
  const changed = changeRules(one, rules => rules.slice(1));
  const removed = [CLEAN_PRESET.rules[0]!.from];
  expect(activePreset(changed)).toMatchObject({ id: 'clean', builtin: false, removed });
});

test('a word that the viewers’ language spares can be listed all the same, and then counts', () => {
  const caught = rulesAmong('de', CLEAN_PRESET);
  const hell = CLEAN_PRESET.rules.find(({ from }) => from === 'hell')!;
  expect(caught).not.toContain(hell);
  // `caught` lacks "hell", so nothing covers it and it is added, although the full list holds it
  // already. Without that third argument, as in the last check below, the built-in rule itself
  // covers the word.
  const added = addRuleSafe(CLEAN_PRESET.rules, { ...hell }, caught);
  expect(added.ok && rulesAmong('de', { ...CLEAN_PRESET, rules: [...added.rules] })).toContainEqual(hell);
  expect(addRuleSafe(CLEAN_PRESET.rules, { ...hell })).toMatchObject({ ok: false, reason: 'covered' });
});
