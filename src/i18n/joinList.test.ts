/*
 * Checks joinList in English with no names, one and three.
 */
import { expect, test } from 'vitest';
import { joinList } from './joinList.ts';

test('names in a sentence', () => {
  expect([[], ['Twitch'], ['Twitch', 'Kick', 'YouTube']].map(joinList)).toEqual([
    '',
    'Twitch',
    'Twitch, Kick and YouTube',
  ]);
});
