/** For whoever edits a list of words. */
import type { CensorRule } from '../settings/censor.ts';
import { createMatcher } from './matcher.ts';

/** Whether chat would catch the rule's word in that text. */
const ruleWouldMatch = (rule: CensorRule, candidate: string) => !createMatcher([rule])(candidate).next().done;

/** The first rule that already catches a word, apart from the one that is being edited. */
export function findCoveringRule(rules: readonly CensorRule[], candidate: string, excludeIndex = -1) {
  const index = rules.findIndex((rule, at) => at !== excludeIndex && ruleWouldMatch(rule, candidate));
  return index < 0 ? null : { rule: rules[index]!, index };
}

/** The order of a list on the page: by the alphabet, "hell" before "Hell". */
export function compareRules({ from: a }: Pick<CensorRule, 'from'>, { from: b }: Pick<CensorRule, 'from'>) {
  const [lowA, lowB] = [a.toLowerCase(), b.toLowerCase()];
  if (lowA === lowB) return a.localeCompare(b);
  return lowA < lowB ? -1 : 1;
}
