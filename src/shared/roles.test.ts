/*
 * Checks that a role told by name, by flag or by badge ends in the same set of roles.
 */
import { expect, test } from 'vitest';
import { rolesOf } from './roles.ts';

/**
 * Null and false both drop out here, so the test of followers reads the field itself. Names come
 * in the order in which rolesOf returns its fields, and the expected lists must keep it.
 */
const named = (message: object) =>
  Object.entries(rolesOf(message))
    .filter(([, has]) => has)
    .map(([role]) => role);

test.each([
  [{ role: 'Broadcaster' }, ['broadcaster', 'moderator']],
  [{ isBroadcaster: true, isSubscriber: true }, ['broadcaster', 'moderator', 'subscriber']],
  [{ role: 'mod', isVip: true }, ['moderator', 'vip']],
  [{ badges: { moderator: '1' } }, ['moderator']],
  [{ role: 'member' }, ['subscriber']],
  [{ role: 'vip', isFollower: true }, ['vip', 'follower']],
  [{ role: 'viewer', badges: [{ set_id: 'premium' }] }, []],
])('%j is %j', (message, roles) => {
  expect(named(message)).toEqual(roles);
});

test('says that somebody follows nobody only where the platform tells it', () => {
  const follower = (platform: string, isFollower?: boolean) => rolesOf({ platform, isFollower }).follower;
  expect([follower('twitch', false), follower('tiktok', false)]).toEqual([false, false]);
  // A false from Kick counts as no answer, and so does Twitch leaving the field out.
  expect([follower('kick', false), follower('youtube'), follower('twitch')]).toEqual([null, null, null]);
});
