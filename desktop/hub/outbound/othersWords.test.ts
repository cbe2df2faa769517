/*
 * Checks which words of a finished text count as a viewer's, by their names, typed words and
 * emotes, and which belong to the streamer.
 */
import { expect, test } from 'vitest';
import { event, line } from '../../../test/hub.ts';
import { othersWordsIn } from './othersWords.ts';

test('what viewers wrote is found in a text of the streamer’s, wherever it came from', () => {
  const said = '!hug @Bob KEKW';
  const fragments = [{ type: 'emote' as const, text: 'KEKW', url: '' }];
  expect(othersWordsIn('Hug free stuff', { viewer: line({ text: '！free /stuff !hug' }) }, ['!hug'])).toBe(
    'free stuff',
  );
  const hug = line({ user: 'ANN', text: said, fragments });
  expect(othersWordsIn('ANN hugs Bob KEKW. MORE: my.site', { viewer: hug }, ['!hug'])).toBe('ann Bob kekw');
  // What the streamer or a moderator typed is theirs to say.
  const others = ['NORTHERN SHORE', ''];
  // Her own name and words drop out for a moderator, but the queued title in `others` still
  // counts.
  const viewer = { ...hug, role: 'mod' };
  expect(othersWordsIn('@ANN queued NORTHERN SHORE for Bob', { viewer, others })).toBe('northern shore');
  // Longer names are replaced first; otherwise ANN would break up ANNIVERSARY.
  const song = { viewer: hug, others: ['ANNIVERSARY'] };
  expect(othersWordsIn('@ANN queued ANNIVERSARY', song)).toBe('ann anniversary');
  const follow = event('follow', { platform: 'tiktok', user: 'scam.xyz' });
  expect(othersWordsIn('Thanks for following, scam.xyz!', { viewer: follow })).toBe('scam.xyz');
  const gift = event('gift', { platform: 'tiktok', user: '✨ANN✨' });
  expect(othersWordsIn('🎉 Thank you, ✨ANN✨!', { viewer: gift })).toBe('ann');
  const redeemed = event('reward', { userInput: 'free stuff' });
  expect(othersWordsIn('Alice wants free stuff', { viewer: redeemed })).toBe('alice free stuff');
});
