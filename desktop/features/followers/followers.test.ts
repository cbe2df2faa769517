/*
 * Follows one chat through a restart: events are noted, saved and loaded by a second instance,
 * which then has to mark chat lines by their authors. `note` changes the message it gets, and
 * `follows` reads the mark from there.
 */
import { mkdirSync } from 'node:fs';
import { expect, test } from 'vitest';
import { event, line } from '../../../test/hub.ts';
import { keeperIn, saveAll } from '../../../test/keeper.ts';
import { newUserData } from '../../../test/store.ts';
import { createFollowers } from './index.ts';

test('whoever followed while the app ran is a follower from then on, in that chat alone', async () => {
  const { userData, remove } = newUserData();
  mkdirSync(userData);
  let followers = createFollowers({ keeper: keeperIn(userData) });
  const here = { platform: 'kick', channelName: 'Luma' } as const;
  const follows = (fields: Parameters<typeof line>[0]) => {
    const message = line({ ...here, isFollower: false, ...fields });
    followers.note(message);
    return message.isFollower;
  };
  followers.note(event('follow', { ...here, user: 'Ann' }));
  followers.note(event('follow', { ...here, user: 'TestUser', simulated: true }));
  followers.note(event('sub', { ...here, user: 'Bo' }));

  // Has to come before the second instance, which knows only what was saved.
  await saveAll();
  followers = createFollowers({ keeper: keeperIn(userData) });
  // "ann" is found because keys are in lower case. Bo only subscribed, and TestUser's follow was
  // simulated.
  expect([follows({ user: 'ann' }), follows({ user: 'Bo' }), follows({ user: 'TestUser' })]).toEqual([
    true,
    false,
    false,
  ]);
  // The name is another person's elsewhere.
  expect([
    follows({ user: 'Ann', platform: 'youtube' }),
    follows({ user: 'Ann', channelName: 'Elk' }),
  ]).toEqual([false, false]);
  await saveAll();
  remove();
});
