/*
 * Writes viewers through one instance, stops it, and reads them back through a second one built on
 * the same user data folder, so whatever it expects has been through the saved file.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { event, line } from '../../../test/hub.ts';
import { newUserData } from '../../../test/store.ts';
import { createViewerMetrics } from './viewerMetrics.ts';

let home: ReturnType<typeof newUserData>;
beforeEach(() => {
  home = newUserData();
});
afterEach(() => home.remove());

it('knows after a restart who has written, and what they gave', async () => {
  const before = createViewerMetrics(home.userData);
  before.record(line({ user: 'Ann', userId: '7' }));
  before.record(line({ user: 'Ann Two', userId: '7' }));
  before.record(line({ user: '__proto__', platform: 'tiktok' }));
  // The three gifts come to 35 coins: 5 as given, 10 × 3 from diamonds and repeats, and 0 for the
  // empty one, which still counts as a gift.
  for (const gift of [{ coins: 5 }, { diamondCount: 10, repeatCount: 3 }, {}]) {
    before.record(event('gift', { user: 'Bob', platform: 'tiktok', ...gift }));
  }
  before.record(event('like', { user: 'Cleo', platform: 'tiktok' }));
  // Saving is delayed by minutes, so without this flush the second instance would find no file.
  await before.stop();

  const { getUser } = createViewerMetrics(home.userData);
  expect(getUser('twitch', '7')).toMatchObject({ user: 'Ann Two', chats: 2 });
  expect(getUser('tiktok', '__proto__')).toMatchObject({ chats: 1 });
  expect(getUser('tiktok', 'BOB')).toMatchObject({ chats: 0, gifts: 3, coinsTotal: 35 });
  expect([getUser('twitch', 'Cleo'), getUser('tiktok', 'Cleo'), getUser('kick', '7')]).toEqual([
    null,
    null,
    null,
  ]);
});
