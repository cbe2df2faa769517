/*
 * Checks which moderation buttons a chat line gets on each platform, which note explains their
 * absence, and which ids a request carries. Real built-in platform views are used, and `t` returns
 * its text unchanged, so notes are compared in English.
 */
import { expect, test } from 'vitest';
import type { ShownMessage } from './contract/hub.ts';
import { moderationActionsFor, moderationRequest } from './moderation.ts';
import { builtInViews } from './platforms/platformViews.ts';

const t = (text: string) => text;
const views = builtInViews(t);
/**
 * A plain Twitch line without any ids; each case adds or overrides only the fields it is about.
 */
const line = (fields: object) => ({ platform: 'twitch', user: 'Ann', text: 'hi', ...fields }) as ShownMessage;
const ids = { platformMessageId: 'm1', platformUserId: 'u1' };

// Columns are the case's name, the fields of the line, the expected button keys in order, and the
// note. The YouTube rows lack the one-hour mute, and the simulated row gets buttons without ids,
// even for a moderator.
test.each<[string, object, string[], string]>([
  ['a chat line', ids, ['delete', 'timeout_300', 'timeout_3600', 'ban'], ''],
  [
    'an event of a viewer',
    { kind: 'event', type: 'follow', userId: 'u1' },
    ['timeout_300', 'timeout_3600', 'ban'],
    '',
  ],
  ['a line without ids', {}, [], 'This message did not come with the ids needed to moderate it.'],
  ['a YouTube line', { ...ids, platform: 'youtube' }, ['delete', 'timeout_300', 'ban'], ''],
  [
    'a line of a YouTube moderator',
    { ...ids, platform: 'youtube', isModerator: true },
    [],
    "YouTube doesn't let apps moderate the channel owner or its moderators. Do it in YouTube Studio instead.",
  ],
  [
    'a test of the same',
    { platform: 'youtube', isModerator: true, simulated: true },
    ['delete', 'timeout_300', 'ban'],
    '',
  ],
  ['a TikTok line', { ...ids, platform: 'tiktok' }, [], 'TikTok gives apps no moderation access.'],
  ['a line from nowhere', { ...ids, platform: 'gone' }, [], 'Unknown platform.'],
])('offers for %s what its platform can do', (_, fields, keys, note) => {
  const offered = moderationActionsFor(line(fields), views, t);
  expect(offered.actions.map(({ key }) => key)).toEqual(keys);
  expect(offered.note).toBe(note);
});

test('a request names message and viewer as the platform does', () => {
  // `msgId` and `youtubeChannelId` are the last names tried for each id, so they count only
  // because the others are missing.
  const message = line({ msgId: 'm2', youtubeChannelId: 'UC1', channelId: 'second' });
  expect(moderationRequest(message, { durationSec: 300 })).toEqual({
    platform: 'twitch',
    user: 'Ann',
    messageId: 'm2',
    userId: 'UC1',
    channelId: 'second',
    durationSec: 300,
  });
});
