/*
 * Runs typed addresses and handles through three helpers as tables of input and expected text: two
 * reduce them to a bare name, the third fits a name to the address typed before it.
 */
import { expect, test } from 'vitest';
import { channelNameFromUrl, inChannelAddress, namedViewer } from './channelName.ts';

// Letter case is kept, and a lone word counts as a name, even "channel"; a host without a path
// gives an empty string.
test.each([
  ['https://www.tiktok.com/@luma.live?lang=en', 'luma.live'],
  ['tiktok.com/@luma/live', 'luma'],
  [' @luma ', 'luma'],
  ['luma.live', 'luma.live'],
  ['https://kick.com/Luma/', 'Luma'],
  ['kick.com/luma#about', 'luma'],
  ['https://kick.com/luma/about', 'luma'],
  ['https://kick.com/popout/luma/chat', 'luma'],
  ['https://kick.com/user', 'user'],
  ['channel', 'channel'],
  ['https://kick.com', ''],
  ['  ', ''],
])('the channel in "%s" is "%s"', (typed, name) => {
  expect(channelNameFromUrl(typed)).toBe(name);
});

// What names no channel comes back as typed: a bare host, another site, a clip or a video.
test.each([
  ['@N0va', 'N0va'],
  ['＠N0va', 'N0va'],
  ['https://www.twitch.tv/n0va?ref=x', 'n0va'],
  ['twitch.tv/n0va thanks!', 'n0va thanks!'],
  ['youtube.com/@Sarah.Plays/live', 'Sarah.Plays'],
  ['https://www.youtube.com/@Sarah.Plays/streams', 'Sarah.Plays'],
  ['m.youtube.com/channel/UC12', 'UC12'],
  ['twitch.tv', 'twitch.tv'],
  ['my.site/ann', 'my.site/ann'],
  ['https://www.youtube.com/watch?v=Ab1', 'https://www.youtube.com/watch?v=Ab1'],
  ['https://www.twitch.tv/n0va/clip/Great-1', 'https://www.twitch.tv/n0va/clip/Great-1'],
  ['twitch.tv/videos/123', 'twitch.tv/videos/123'],
  ['kick.com/popout/n0va/chat look!', 'n0va'],
])('"%s" means "%s"', (typed, name) => expect(namedViewer(typed)).toBe(name));

// The text before decides about the "@": "youtube.com/" gains one, "tiktok.com/@" gets no second,
// and behind plain words the name stays as typed.
test.each([
  ['https://twitch.tv/', '@Coffee_Queen', 'Coffee_Queen'],
  ['Watch Kick.com/', 'kick.com/ann', 'ann'],
  ['youtube.com/', 'Ann', '@Ann'],
  ['https://www.tiktok.com/@', '@ann', 'ann'],
  ['https://tiktok.com/', '', ''],
  ['hi ', '@ann', '@ann'],
])('behind "%s", "%s" is written "%s"', (before, name, written) =>
  expect(inChannelAddress(name, before)).toBe(written),
);
