/*
 * Checks how chat text is taken apart and judged: which words and emotes are counted, which mood a
 * message has, which minutes stand out, and how a Kick emote is named in the totals. Each table
 * lists a text and what should be heard in it.
 */
import { expect, it } from 'vitest';
import { detectMoments, MINUTE_MS } from './chatSpikes.ts';
import { classifySentiment } from './sentiment.ts';
import { createTally } from './streamCounts.ts';
import { createWordCount } from './wordCount.ts';

// Commands are heard in addition to their bare word, if that is long enough: "discord" has both,
// "参加" with two characters only the command. "now" and "don’t" leave nothing, being stop words or
// too short.
it.each([
  ['!Discord now', ['discord', '!discord'], []],
  ['！参加', ['!参加'], []],
  ['wow😀😀 huh', ['wow'], ['😀', '😀']],
  ['constructor __proto__ https://www.example.com/x', ['constructor', '__proto__', 'example', 'com'], []],
  ['❤️ かわいい don’t ok', ['かわいい'], ['❤️']],
  ['-- 12 ab 123', ['123'], []],
])('hears in "%s" what it is about', (text, words, emotes) => {
  const heard = createWordCount();
  heard.addText(text);
  expect([...heard.words.keys()]).toEqual(words);
  // Each emote is repeated as often as it was counted, so the list shows the numbers too.
  expect([...heard.emotes].flatMap(([emote, count]) => Array(count).fill(emote))).toEqual(emotes);
});

it.each([
  ['that was AWESOME, gg', 'positive', 2, 0],
  ['boring... l', 'negative', 0, 2],
  ['love it, hate it', 'neutral', 1, 1],
  ['🔥 ❤️', 'positive', 2, 0],
])('feels the mood of "%s"', (text, label, pos, neg) => {
  expect(classifySentiment(text)).toEqual({ label, pos, neg });
});

it('finds the minutes in which chat went wild, well apart', () => {
  const minutes = (...counts: number[]) => new Map(counts.map((count, minute) => [minute, count]));
  expect(detectMoments(minutes(1, 1, 1, 1, 30))).toEqual([{ at: 4 * MINUTE_MS, count: 30, intensity: 30 }]);
  // Three quiet minutes before the peak are too few to compare with, four above are enough.
  expect(detectMoments(minutes(1, 1, 1, 30))).toEqual([]);
  // Of the neighbours 40 and 50 the higher one stands for both. The 45 five minutes later is a
  // moment of its own, the 19 at the end is none.
  const wild = detectMoments(minutes(1, 40, 50, 1, 1, 1, 1, 45, 1, 1, 19));
  expect(wild.map(({ count }) => count)).toEqual([50, 45]);
});

it('counts an emote of Kick by its name, and not by its code', () => {
  const tally = createTally();
  for (const at of [1, 2, 3]) {
    const row = { at, k: 'kick:ann', p: 'kick', u: 'Ann', t: 'chat', text: '[emote:37226:KEKW] wow' };
    tally.add(row, { isFirstTimer: false });
  }
  expect(tally.result().topWords).toEqual([
    { w: 'kekw', n: 3 },
    { w: 'wow', n: 3 },
  ]);
});
