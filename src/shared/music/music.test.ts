/*
 * Pins down how block lists match genres, artists and titles, how the same lists are written into
 * a reward's text, and which request source wins. The functions are called with plain values, and
 * the blocked ones are expected to return the entry that matched, not just true.
 */
import { expect, test } from 'vitest';
import { viewerWords } from '../../../test/viewerWords.ts';
import { blockedArtist, blockedGenre, blockedKeyword } from './blocks.ts';
import { expandRewardPrompt } from './rewardPrompt.ts';
import { musicRequestSource } from './rules.ts';

test('a block list stops whatever contains one of its entries', () => {
  // The entry comes back trimmed and in lower case, and the empty one before it must not match
  // everything.
  expect(blockedGenre(['', ' Metal '], ['rock', 'death metal'])).toBe('metal');
  expect(blockedKeyword(['skibidi'], 'Skibidisong')).toBe('skibidi');
  expect(blockedKeyword(['  '], 'Anything')).toBeNull();
});

test.each([
  ['nas', 'Jonas Brothers', false],
  ['Sia', 'Enrique Iglesias', false],
  ['nas', 'Jonas, Nas', true],
  ['the', 'The Band', true],
  ['$uicideboy$', '$uicideboy$', true],
  ['嵐', '嵐スター', true],
  ['Beyonce', 'Beyoncé', true],
  ['\u00AD', 'Anybody', false],
])('an artist counts as whole words: "%s" blocks "%s": %s', (entry, artist, isBlocked) =>
  expect(blockedArtist([entry], [artist])).toBe(isBlocked ? entry.toLowerCase() : null),
);

test('the reward names what is blocked, and never more than Twitch takes', () => {
  const lists = { blockedGenres: ['metal', ' '], blockedArtists: [], blockedTitleKeywords: ['$&', 'live'] };
  // `$&` must come out as typed: the lists go in through a replacer function, whose result
  // `replace` doesn't scan for patterns.
  expect(
    expandRewardPrompt(
      'No {BlockedGenres}, {BlockedArtists}, {BlockedTitleKeywords} {user}',
      lists,
      viewerWords,
    ),
  ).toBe('No metal, (none), $&, live {user}');
  expect(
    expandRewardPrompt('{BlockedGenres}', { ...lists, blockedGenres: ['x'.repeat(260)] }, viewerWords),
  ).toHaveLength(200);
});

test.each([
  ['chat', true, 'chat'],
  ['', true, 'redeem'],
  ['both', false, 'chat'],
])('a source of "%s", with the older switch %s, is %s', (requestSource, redeemPlayEnabled, source) => {
  // An unknown value such as "both" falls back to the switch: off gives chat.
  expect(musicRequestSource({ requestSource, redeemPlayEnabled })).toBe(source);
});
