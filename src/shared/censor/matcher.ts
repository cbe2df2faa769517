import type { CensorRule } from '../settings/censor.ts';
import { fold, isUsable, ruleToPattern, startsOf } from './patterns.ts';

export interface Match {
  index: number;
  text: string;
  rule: CensorRule;
}

/** Letters are hardly ever typed three times in a row but to get past a filter. */
export const hasTripleRun = (text: string) => /(.)\1\1/.test(text);

/** The rules that can begin with one character, and their pattern once a text has held it. */
interface Group {
  rules: CensorRule[];
  pattern?: RegExp;
}

/**
 * A thousand alternatives in one pattern would take half a second to build, and all of them would be tried at every
 * place of a text. So each place tries only the rules that can begin there.
 */
function compileRules(rules: readonly CensorRule[], loose: boolean) {
  const groups = new Map<string, Group>();
  // Of the rules that match at one place the longest word wins: "fucking" before "fuck".
  for (const rule of rules.filter(isUsable).sort((a, b) => b.from.length - a.from.length)) {
    for (const start of startsOf(rule)) {
      const group = groups.get(start);
      if (group) group.rules.push(rule);
      else groups.set(start, { rules: [rule] });
    }
  }

  const patternOf = (group: Group) => {
    group.pattern ??= new RegExp(group.rules.map(rule => `(${ruleToPattern(rule, loose)})`).join('|'), 'iy');
    return group.pattern;
  };

  return function* matches(text: string): Generator<Match> {
    for (let index = 0; index < text.length; index++) {
      const group = groups.get(fold(text[index]!));
      if (!group) continue;
      const pattern = patternOf(group);
      pattern.lastIndex = index;
      const found = pattern.exec(text);
      if (!found) continue;
      const rule = group.rules[found.findIndex((part, at) => at > 0 && part !== undefined) - 1]!;
      yield { index, text: found[0], rule };
      index += found[0].length - 1;
    }
  };
}

export function createMatcher(rules: readonly CensorRule[]) {
  const compiled: Partial<Record<'strict' | 'loose', ReturnType<typeof compileRules>>> = {};
  return {
    matches(text: string) {
      const loose = hasTripleRun(text);
      compiled[loose ? 'loose' : 'strict'] ??= compileRules(rules, loose);
      return compiled[loose ? 'loose' : 'strict']!(text);
    },
  };
}
export type Matcher = ReturnType<typeof createMatcher>;

const KEPT_LISTS = 8;
const kept = new Map<string, Matcher>();

/** By content: settings arrive as a fresh copy with every save, mostly with the same words. */
export function compiledRules(rules: readonly CensorRule[]): Matcher {
  const key = JSON.stringify(rules);
  const matcher = kept.get(key) ?? createMatcher(rules);
  kept.delete(key);
  kept.set(key, matcher);
  if (kept.size > KEPT_LISTS) kept.delete(kept.keys().next().value!);
  return matcher;
}
