/*
 * Checks that a channel typed as a name, with an at sign or as a pasted address comes down to the
 * bare name, and to "" when there is none.
 */
import { expect, test } from 'vitest';
import { channelNameFromUrl } from './channelName.ts';

test.each([
  ['https://www.tiktok.com/@luma.live?lang=en', 'luma.live'],
  ['tiktok.com/@luma/live', 'luma'],
  [' @luma ', 'luma'],
  ['luma.live', 'luma.live'],
  ['https://kick.com/Luma/', 'Luma'],
  ['kick.com/luma#about', 'luma'],
  ['https://kick.com/luma/about', 'luma'],
  ['https://kick.com/popout/luma/chat', 'luma'],
  ['https://kick.com', ''],
  ['  ', ''],
])('the channel in "%s" is "%s"', (typed, name) => {
  expect(channelNameFromUrl(typed)).toBe(name);
});
