/*
 * Checks how typed list entries are matched with viewers: bare names on every platform, prefixed
 * ones on a single platform.
 */
import { expect, test } from 'vitest';
import { listNamesOf, viewerList } from './viewerNames.ts';

test('a list means everybody of a name, or the one on a platform', () => {
  const viewers = {
    twitch: { platform: 'twitch', user: '山田', userName: 'ann' },
    kick: { platform: 'kick', user: 'Ann' },
    youtube: { platform: 'youtube', user: '@ann' },
    // Names are free there.
    liar: { platform: 'youtube', user: 'kick:ann' },
  };
  // Gives the keys of the viewers whom a list means, in the order of `viewers`.
  const meant = (...list: string[]) =>
    Object.entries(viewers)
      .filter(([, viewer]) => viewerList(list)(viewer))
      .map(([name]) => name);
  expect([meant(' @Ann'), meant('kick:ANN'), meant('Kick:@ann', '山田'), meant('', 'anna')]).toEqual([
    ['twitch', 'kick', 'youtube'],
    ['kick'],
    ['twitch', 'kick'],
    [],
  ]);
  expect(listNamesOf(viewers.twitch)).toEqual(['twitch:ann', 'twitch:山田', 'ann', '山田']);
});
