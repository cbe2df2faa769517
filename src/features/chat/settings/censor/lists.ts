import { compareRules, findCoveringRule } from '#shared/censor/index.ts';
import {
  type Censor,
  type CensorPreset,
  type CensorRule,
  CLEAN_PRESET,
  MOST_PRESETS,
  MOST_RULES,
} from '#shared/settings/censor.ts';

type Rules = readonly CensorRule[];

export const presetsOf = ({ presets }: Censor): readonly CensorPreset[] =>
  presets.length > 0 ? presets : [CLEAN_PRESET];

/** The list of words in use. */
export function activePreset(censor: Censor): CensorPreset {
  const presets = presetsOf(censor);
  return presets.find(({ id }) => id === censor.activePresetId) ?? presets[0]!;
}

export function changePreset(censor: Censor, patch: Partial<CensorPreset>): Censor {
  const active = activePreset(censor);
  return {
    ...censor,
    presets: presetsOf(censor).map(preset => (preset === active ? { ...preset, ...patch } : preset)),
  };
}

const wordsOf = (rules: Rules) => rules.map(({ from }) => from.trim().toLowerCase());

/** Other words make a list the streamer's own: what is taken out of the built-in one stays out. */
export function changeRules(censor: Censor, change: (rules: Rules) => Rules): Censor {
  const { id, rules: old } = activePreset(censor);
  const rules = [...change(old)];
  if (id !== CLEAN_PRESET.id) return changePreset(censor, { rules, builtin: false });
  const kept = new Set(wordsOf(rules));
  const removed = wordsOf(CLEAN_PRESET.rules).filter(word => !kept.has(word));
  return changePreset(censor, { rules, removed, builtin: false });
}

/** Null when there are as many lists as the app keeps. */
export function addPreset(censor: Censor, name: string, now = Date.now()): Censor | null {
  const presets = presetsOf(censor);
  if (presets.length >= MOST_PRESETS) return null;
  const preset = { id: `preset_${now.toString(36)}`, name, builtin: false, rules: [] };
  return { ...censor, presets: [...presets, preset], activePresetId: preset.id };
}

export function removePreset(censor: Censor): Censor {
  const active = activePreset(censor);
  const presets = presetsOf(censor).filter(preset => preset !== active);
  return { ...censor, presets, activePresetId: presets[0]!.id };
}

export type AddedRule =
  | { ok: true; rules: Rules }
  | { ok: false; reason: 'empty' }
  | { ok: false; reason: 'full' }
  | { ok: false; reason: 'covered'; by: CensorRule };

/**
 * Adds a word in its place of the alphabet, unless chat is censored for it anyway. `caught`: without the rules that the
 * language of the stream spares.
 */
export function addRuleSafe(
  rules: Rules,
  { from, to, blockSimilar }: CensorRule,
  caught: Rules = rules,
): AddedRule {
  const word = from.trim();
  if (!word) return { ok: false, reason: 'empty' };
  if (rules.length >= MOST_RULES) return { ok: false, reason: 'full' };
  const by = findCoveringRule(caught, word)?.rule;
  if (by) return { ok: false, reason: 'covered', by };
  const rule: CensorRule = { from: word, to, ...(blockSimilar === false && { blockSimilar }) };
  return { ok: true, rules: [...rules, rule].sort(compareRules) };
}
