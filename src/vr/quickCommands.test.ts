/*
 * Covers two quick commands: one that changes reading aloud on all platforms at once, and one that
 * switches a Twitch chat mode before the request is answered and takes it back on failure.
 */
import { expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { changeAllTts, toggleTwitchChatMode, ttsAudienceOf, ttsEnabledAny } from './quickCommands.ts';

test('one tile sets whom every platform reads, and shows when they differ', () => {
  const { tts } = DEFAULTS.settings;
  // The defaults differ between platforms, hence 'mixed'. With no platform at all there is no
  // audience to show, hence null.
  expect([ttsAudienceOf(tts), ttsAudienceOf({}), ttsEnabledAny(tts)]).toEqual(['mixed', null, false]);
  const followers = changeAllTts(tts, { audience: 'followers', enabled: true });
  expect([ttsAudienceOf(followers), ttsEnabledAny(followers)]).toEqual(['followers', true]);
  expect(followers.youtube?.blockedUsers).toBe(tts.youtube?.blockedUsers);
});

test('a chat mode that Twitch refused goes out again', async () => {
  let chatModes = { slow: false, emote: true, follower: false, sub: false };
  const lit: boolean[] = [];
  // `chatModes` is read anew at each call, so the second toggle starts from what the first one
  // left.
  const toggle = (send: () => Promise<unknown>) =>
    toggleTwitchChatMode('slow', {
      chatModes,
      setChatModes(next) {
        chatModes = next(chatModes);
        lit.push(chatModes.slow);
      },
      send,
    });
  await toggle(() => Promise.reject(new Error('no rights')));
  await toggle(() => Promise.resolve());
  // The refused toggle lights up and goes out again, the accepted one lights up and stays.
  expect(lit).toEqual([true, false, true]);
  expect(chatModes.emote).toBe(true);
});
