/*
 * Pins down how label templates become text: token filling, timer choice and rounding, prefixes,
 * and suggestions for mistyped tokens. The clock is passed in as `NOW`, so that results don't
 * depend on when the tests run.
 */
import { expect, test } from 'vitest';
import { countdownTime } from './clockTime.ts';
import { fillLabelTemplate, labelWithPrefix, suggestLabelKeys, timerText } from './labels.ts';

const NOW = 1_000_000;
/**
 * "Start" stands first but is paused, so a bare `{timer}` must pass over it to the running " Break
 * ", whose blanks also test the matching of names.
 */
const TIMERS = [
  { name: 'Start', state: 'paused', remainingMs: 65_000 },
  { name: ' Break ', state: 'running', endsAt: NOW + 299_001 },
  { name: 'Over', state: 'running', endsAt: NOW - 5000 },
];

test.each([
  ['Subs today: {sessionSubs}', 'Subs today: 0'],
  ['Latest follow: {latestFollow}', 'Latest follow:'],
  ['{LATESTSUB} and   {latestsub}', '$& {timer} and $& {timer}'],
  ['{latestSub:x} {latest_follow} {constructor}', '{latestSub:x} {latest_follow} {constructor}'],
  ['{timer} | {timer:break} | {Timer:START}', '05:00 | 05:00 | 01:05'],
  ['Back in {timer:nobody}', 'Back in'],
])('the label "%s" reads "%s"', (template, text) => {
  // Viewers choose their names: one that looks like a placeholder or a replacement pattern is only a name.
  const values = { latestSub: '$& {timer}' };
  expect(fillLabelTemplate(template, values, TIMERS, 0, NOW)).toBe(text);
});

test('a countdown rounds up, follows the server clock and never runs below zero', () => {
  // 3,909,000 ms are 3909 seconds: one hour, 5 minutes and 9 seconds. A single millisecond already
  // shows as a full second.
  expect([1, 3_600_000, 3_909_000, -5, Number.NaN].map(countdownTime)).toEqual([
    '00:01',
    '1:00:00',
    '1:05:09',
    '00:00',
    '00:00',
  ]);
  expect(timerText(TIMERS, 'Over', 0, NOW)).toBe('00:00');
  // A server clock 60 seconds ahead leaves 239,001 ms of the 299,001, which rounds up to four
  // minutes.
  expect(timerText(TIMERS, 'Break', 60_000, NOW)).toBe('04:00');
  // Whoever pauses the subathon still reads its time.
  const idle = { name: 'Starting soon', state: 'idle', remainingMs: 300_000 };
  expect(timerText([idle, TIMERS[0]], '', 0, NOW)).toBe('01:05');
});

test('a prefix gets a colon unless it ends in a mark of its own', () => {
  expect(['Now playing', 'Goal! ', 'Latest:', ''].map(prefix => labelWithPrefix(prefix, 'Song'))).toEqual([
    'Now playing: Song',
    'Goal! Song',
    'Latest: Song',
    'Song',
  ]);
});

test('every token that would show as typed is listed once, with the label that was meant', () => {
  const template =
    '{latest_follow} {latestFollow} { latestSub } {latestCheer:x} {latest_follow} {timer:x} {somebody}';
  // The repeated `{latest_follow}` is reported once, `{timer:x}` not at all, and `{somebody}` is
  // too far from any key to get a suggestion.
  expect(suggestLabelKeys(template)).toEqual([
    { typed: '{latest_follow}', suggest: '{latestFollow}' },
    { typed: '{ latestSub }', suggest: '{latestSub}' },
    { typed: '{latestCheer:x}', suggest: '{latestCheer}' },
    { typed: '{somebody}', suggest: '' },
  ]);
});
