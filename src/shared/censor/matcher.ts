import type { CensorRule } from '../settings/censor.ts';
import { isExact, isInWord, isUsable, patternOf, startOf } from './patterns.ts';

export interface Match {
  index: number;
  text: string;
  rule: CensorRule;
}

/** The rules that begin with one letter. */
interface Group {
  rules: { rule: CensorRule; rank: number }[];
  /** These words are only caught as they are written. */
  exact: boolean;
  /** What the first letter may be stretched with. */
  copies: ReadonlySet<string>;
  /** Made when a text first holds the letter: all of them at once would hold up the page. */
  pattern?: RegExp;
}

/** Letters are hardly ever typed three times in a row but to get past a filter. */
const hasTripleRun = (text: string) => /(.)\1\1/.test(text);

const beginsWord = (text: string, at: number) => at === 0 || !isInWord(text[at - 1]!);

/** `inside`: also within a word, which would catch innocent ones in an ordinary text. */
function mayBegin({ exact, copies }: Group, text: string, at: number, inside: boolean) {
  if (!beginsWord(text, at)) return inside && !exact && !copies.has(text[at - 1]!);
  // The first letter stretches, so only its first copy counts. Otherwise a long run of one letter would be searched
  // again from each of its places.
  for (let copy = at - 1; copy >= 0 && copies.has(text[copy]!); copy--) {
    if (beginsWord(text, copy)) return false;
  }
  return true;
}

function matchOf(group: Group, text: string, index: number) {
  group.pattern ??= patternOf(
    group.rules.map(({ rule }) => rule),
    group.exact,
  );
  group.pattern.lastIndex = index;
  const found = group.pattern.exec(text);
  if (!found) return null;
  const which = found.findIndex((part, at) => at > 0 && part !== undefined) - 1;
  return { index, text: found[0], ...group.rules[which]! };
}

const NONE: readonly Group[] = [];

export function createMatcher(rules: readonly CensorRule[]) {
  const byFirst = new Map<string, Group>();
  const byUnit = new Map<string, Group[]>();
  const longestFirst = rules.filter(isUsable).sort((a, b) => b.from.length - a.from.length);
  for (const [rank, rule] of longestFirst.entries()) {
    const { first, stretches, units } = startOf(rule);
    const exact = isExact(rule);
    const key = exact ? `exactly ${first}` : first;
    let group = byFirst.get(key);
    if (!group) {
      group = { rules: [], exact, copies: stretches ? units : new Set() };
      byFirst.set(key, group);
      for (const unit of units) byUnit.set(unit, [...(byUnit.get(unit) ?? []), group]);
    }
    group.rules.push({ rule, rank });
  }

  /** The match that begins leftmost, and there the one of the longest rule: "fucking" before "fuck". */
  return function* matches(text: string): Generator<Match> {
    const inside = hasTripleRun(text);
    for (let index = 0; index < text.length; index++) {
      let best: (Match & { rank: number }) | null = null;
      for (const group of byUnit.get(text[index]!) ?? NONE) {
        const match = mayBegin(group, text, index, inside) ? matchOf(group, text, index) : null;
        if (match && !(best && best.rank < match.rank)) best = match;
      }
      if (!best) continue;
      yield best;
      index += best.text.length - 1;
    }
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
