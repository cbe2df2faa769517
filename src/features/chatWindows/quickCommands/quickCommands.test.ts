/*
 * Checks the two helpers behind the toggles without a page or a server: the common audience of all
 * platforms, and the early lighting of a chat mode.
 */
import { expect, test } from 'vitest';
import { type ChatModes, toggleTwitchChatMode } from './chatModes.ts';
import { readAllFor, ttsAudienceOf } from './readAloud.ts';

/**
 * tts('vip', 'followers') gives p0 the audience vip and p1 followers, both not enabled.
 */
const tts = (...audiences: string[]) =>
  Object.fromEntries(audiences.map((audience, at) => [`p${at}`, { audience, enabled: false }])) as Parameters<
    typeof ttsAudienceOf
  >[0];

test('a tile tells whom every platform reads aloud, and changes all of them', () => {
  expect([tts(), tts('vip', 'vip'), tts('vip', 'followers')].map(ttsAudienceOf)).toEqual([
    null,
    'vip',
    'mixed',
  ]);
  expect(readAllFor(tts('vip', 'followers'), 'everyone')).toEqual(tts('everyone', 'everyone'));
});

test('the tile of a chat mode lights at once, and goes out when Twitch refuses', async () => {
  // sub starts lit to show that toggling slow leaves the other modes alone.
  let chatModes: ChatModes = { slow: false, emote: false, follower: false, sub: true };
  const seen: boolean[] = [];
  const toggle = (send: (on: boolean) => Promise<unknown>) =>
    toggleTwitchChatMode('slow', {
      chatModes,
      send,
      setChatModes(next) {
        chatModes = next(chatModes);
        seen.push(chatModes.slow);
      },
    });
  await toggle(() => Promise.reject(new Error('not a moderator')));
  // The toggle would swallow a failed expect in here as a refusal, but the tile going out again
  // would then show in seen.
  await toggle(async on => expect(on).toBe(true));
  expect(seen).toEqual([true, false, true]);
  expect(chatModes.sub).toBe(true);
});
