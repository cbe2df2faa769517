/*
 * Pins down how addresses are read and which edits outlive a save.
 */
import { expect, test } from 'vitest';
import { channelHandle, platformOfAddress, unsent } from './rules.ts';

// The empty results are a name of one letter, a bare site ending in ".tv" and a name with a space.
test.each([
  ['https://www.youtube.com/@owlcasts/', '@owlcasts'],
  ['https://www.twitch.tv/owl.casts?ref=a/b#top', '@owl.casts'],
  ['https://kick.com/x', ''],
  ['https://owlcasts.tv', ''],
  ['https://example.com/my page', ''],
])('the handle of %s is "%s"', (address, handle) => expect(channelHandle(address)).toBe(handle));

test.each([
  ['https://www.kick.com/owlcasts', 'kick'],
  ['m.youtube.com/@owlcasts?app=kick.com', 'youtube'],
  ['KICK.com', 'kick'],
  ['https://notkick.com/owlcasts', undefined],
  ['owlcasts', undefined],
])('%s is on %s', (address, platform) => {
  const platforms = ['kick', 'youtube'].map(id => ({ id, label: id, host: `${id}.com` }));
  // Stands first in the list, so the search has to pass over an empty host.
  const ofNoSite = { id: 'other', label: 'Other', host: '' };
  expect(platformOfAddress(address, [ofNoSite, ...platforms])).toBe(platform);
});

test('what was changed since a save was sent is still to be sent', () => {
  // Copied below, so equal content must count as sent even in another array.
  const links = [{ platform: 'twitch', url: 'a' }];
  expect(
    unsent({ bio: 'new', title: 'Owl', links }, { bio: 'old', title: 'Owl', links: [...links] }),
  ).toEqual({
    bio: 'new',
  });
});
