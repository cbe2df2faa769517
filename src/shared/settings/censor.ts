/** The word censor: its switches and its lists of words. */
import { cleanWords, isBuiltIn, sparedIn } from './censorWords.ts';
import {
  asText,
  cut,
  isObject,
  isText,
  type Kept,
  list,
  oneOf,
  onOff,
  own,
  plainId,
  record,
  strict,
  toText,
  truthy,
  when,
} from './rules.ts';
import { section } from './schema.ts';

export interface CensorRule {
  from: string;
  to: string;
  /** Only false is ever stored; without it, a rule also catches close spellings. */
  blockSimilar?: false;
}

/** A rule without `from` stays: the streamer may be typing it. */
const wordRule = (value: unknown): CensorRule | undefined =>
  isObject(value)
    ? {
        from: cut(toText(value.from), 200),
        to: cut(toText(value.to), 200),
        ...(value.blockSimilar === false && { blockSimilar: false }),
      }
    : undefined;

export const MOST_RULES = 500;
export const MOST_PRESETS = 32;

const preset = record(
  { id: plainId, name: asText(100), builtin: truthy, rules: list(MOST_RULES, wordRule) },
  ({ id }) => id !== '',
);
export interface CensorPreset extends Kept<typeof preset> {
  /** Built-in words that the streamer took out. New ones still join the list, these never again. */
  removed?: string[];
}

const removedWords = list(MOST_RULES, asText(200));

function censorPreset(value: unknown): CensorPreset | undefined {
  const kept = preset(value);
  const removed = removedWords(own(value, 'removed'));
  return kept && { ...kept, name: kept.name || kept.id, ...(removed?.length && { removed }) };
}

export const CLEAN_PRESET: CensorPreset = {
  id: 'clean',
  name: 'Bad words',
  builtin: true,
  rules: cleanWords,
};

/** What a list catches among viewers of a language. Of two rules for a word that is spared there, one was added. */
export function rulesAmong(language: string, { id, rules }: Pick<CensorPreset, 'id' | 'rules'>) {
  const spared = id === CLEAN_PRESET.id ? sparedIn(language) : new Set();
  return spared.size > 0 ? rules.filter(rule => !isBuiltIn(rule) || !spared.delete(rule.from)) : rules;
}

const MODES = ['censor', 'replace'] as const;

export const sanitizeCensor = section({
  enabled: onOff(false),
  /** "censor" stars words out, "replace" swaps them. */
  mode: when(value => MODES.some(mode => mode === value), oneOf(MODES)),
  censorChar: strict(
    value => (isText(value) && value ? String.fromCodePoint(value.codePointAt(0)!) : undefined),
    '*',
  ),
  affectChat: onOff(true),
  affectTts: onOff(true),
  activePresetId: strict(value => (isText(value) ? cut(value, 64) : undefined), 'clean'),
  presets: list(MOST_PRESETS, censorPreset, [CLEAN_PRESET]),
});
export const CENSOR_DEFAULTS = sanitizeCensor.defaults;
export type Censor = Kept<typeof sanitizeCensor>;
