/*
 * Gives a text a mood by counting how many of its tokens stand in a fixed set of positive words
 * and how many in a negative one. The larger count decides the label, and both counts are returned
 * with it.
 */
import type { Sentiment } from '#shared/contract/streamAnalytics.ts';
import { tokenize } from './wordCount.ts';

/**
 * Splits at single spaces, so each joined piece of a list below must end in one, or two words
 * would fuse into an entry that never matches.
 */
const split = (words: string) => new Set(words.split(' '));

const POSITIVE = split(
  'love loved loving enjoy awesome amazing nice great good best perfect beautiful wonderful fantastic incredible ' +
    'excellent epic cool fun funny happy glad proud cute sweet wow yay lol lmao haha hahaha rofl xd gg ggs pog ' +
    'poggers pogchamp kekw based goated clutch hype insane ty tysm thanks thank congrats yes ' +
    '❤️ 💜 🔥 🎉 👏 😂 💯 ✨ 😍 🥰',
);
const NEGATIVE = split(
  'hate hated trash worst bad boring cringe tilted salty scuffed laggy lag lagging ratio l mid wtf smh nooo ' +
    'awful terrible horrible garbage sucks suck stupid dumb annoying ugly sad angry mad toxic rigged unfair ' +
    'broken rip 💀 😭 😢 😡 🤡',
);

/** By the words alone: a joke isn't understood, but an evening's mood is. */
export function classifySentiment(text: string): { label: Sentiment; pos: number; neg: number } {
  const tokens = tokenize(text);
  const pos = tokens.filter(token => POSITIVE.has(token)).length;
  const neg = tokens.filter(token => NEGATIVE.has(token)).length;
  // Covers a text without a listed word (0 and 0) as well as a mixed one (1 and 1).
  if (pos === neg) return { label: 'neutral', pos, neg };
  return { label: pos > neg ? 'positive' : 'negative', pos, neg };
}
