/*
 * Sends a row of messages through one tagger and compares the marks that it leaves on them. The
 * tagger writes into the messages and remembers viewers, so their order is part of the test.
 */
import { expect, it } from 'vitest';
import { event, line } from '../../../test/hub.ts';
import { createFirstTimers } from './firstTimers.ts';

/**
 * A follow 25 hours before this lies beyond the one-day margin and makes a viewer known; one
 * second before does not.
 */
const SINCE = Date.parse('2026-09-01');

it('marks a viewer without a history once, on each platform', () => {
  const tag = createFirstTimers({
    isNewcomer: (_, viewer) => viewer !== '7',
    knownSince: platform => (platform === 'twitch' ? SINCE : 0),
    isBot: ({ user }) => user === 'Nightbot',
    isRegular: ({ user }) => user === 'Known elsewhere',
  });
  const lines = [
    line({ user: 'New', simulated: true }),
    event('follow', { user: 'New' }),
    line({ user: 'New' }),
    line({ user: 'NEW' }),
    line({ user: 'Regular', userId: '7' }),
    line({ user: 'New', platform: 'kick' }),
    line({ user: 'Streamer', role: 'broadcaster' }),
    line({ user: 'Mod', isModerator: true }),
    line({ user: 'Vip', role: 'vip' }),
    line({ user: 'Member', platform: 'youtube', role: 'member' }),
    line({ user: 'Nightbot' }),
    line({ user: 'Known elsewhere' }),
    line({ user: 'Followed before', followedAt: SINCE - 25 * 60 * 60 * 1000 }),
    // The first one who followed, and the app with them.
    line({ user: 'Follows since', followedAt: SINCE - 1000 }),
    line({ user: 'No follower', followedAt: 0 }),
  ];
  for (const message of lines) tag(message);
  const tagged = lines.map(({ firstTimeChatter }) => firstTimeChatter);
  const [none, known] = [undefined, Array(4).fill(false)];
  // Undefined means that no mark was set, false that the viewer was judged and found known. The
  // simulated line and the follow don't use up the judgement of "New", so the third message gets
  // true, and "NEW" counts as the same viewer.
  expect(tagged).toEqual([none, none, true, none, none, true, ...known, none, false, false, true, true]);
});
