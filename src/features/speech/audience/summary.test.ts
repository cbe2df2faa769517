/*
 * Checks the one-sentence summary of who is read and where, and how audiences that a platform
 * lacks are replaced. The helper `chats` turns on the given chats on top of the default settings,
 * so the cleanup rules stay at their defaults and each sentence ends in "balanced cleanup".
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { effectiveAudience } from '#shared/speechCatalog.ts';
import { commonAudience } from './audiences.ts';
import { summaryOf } from './summary.ts';

const { nativeTts, tts: defaults } = DEFAULTS.settings;

/** Reads these chats, each with its audience. */
const chats = (audiences: Record<string, string>) => ({
  ...defaults,
  ...Object.fromEntries(
    Object.entries(audiences).map(([chat, audience]) => [
      chat,
      { ...defaults[chat]!, enabled: true, audience },
    ]),
  ),
});

// No chat is on by default, so the empty case gives null. Chats with the same effective audience
// share one phrase, while different ones are listed one by one. YouTube set to followers reads as
// everyone.
test.for([
  [{}, null],
  [{ twitch: 'followers' }, 'Reading followers on Twitch, with balanced cleanup.'],
  [{ twitch: 'everyone', kick: 'everyone' }, 'Reading everyone on Twitch and Kick, with balanced cleanup.'],
  [{ youtube: 'followers' }, 'Reading everyone on YouTube, with balanced cleanup.'],
  // As older versions stored it.
  [{ twitch: 'mods_only' }, 'Reading subscribers on Twitch, with balanced cleanup.'],
  [
    { twitch: 'vip', tiktok: 'followers', youtube: 'followers' },
    'Reading VIPs on Twitch, followers on TikTok LIVE and everyone on YouTube, with balanced cleanup.',
  ],
] as const)('%o: %s', ([audiences, sentence]) => {
  expect(summaryOf({ tts: chats(audiences), nativeTts })).toBe(sentence);
});

test('a list of people stands above every audience', () => {
  // VIPs on one chat and everyone on the other would normally give two phrases. With the list mode
  // on, both chats fall under one.
  const users = { ...nativeTts.users, allowListMode: true };
  expect(
    summaryOf({ tts: chats({ twitch: 'vip', kick: 'everyone' }), nativeTts: { ...nativeTts, users } }),
  ).toBe('Reading only people on your list on Twitch and Kick, with balanced cleanup.');
});

test('an audience that a platform lacks becomes the nearest one it has', () => {
  const tts = chats({ youtube: 'followers', kick: 'vip' });
  expect([effectiveAudience(tts, 'youtube'), effectiveAudience(tts, 'kick')]).toEqual([
    'everyone',
    'subscribers',
  ]);
  // The two chats don't agree on an audience, so there is none to show for all of them.
  expect(commonAudience(tts)).toBeNull();
});
