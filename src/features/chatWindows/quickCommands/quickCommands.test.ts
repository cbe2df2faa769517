import { expect, test } from 'vitest';
import { type ChatModes, toggleTwitchChatMode } from './chatModes.ts';
import { changeAllTts, ttsAudienceOf } from './readAloud.ts';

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
  const changed = changeAllTts(tts('vip', 'followers'), { audience: 'everyone' });
  expect(changed).toEqual(tts('everyone', 'everyone'));
});

test('a tile switches on no chat that the settings could not switch off again', () => {
  const chats = (twitch: boolean, instagram: boolean) =>
    ({ twitch: { enabled: twitch }, instagram: { enabled: instagram } }) as unknown as ReturnType<typeof tts>;
  expect(changeAllTts(chats(false, false), { enabled: true })).toEqual(chats(true, false));
  expect(changeAllTts(chats(true, true), { enabled: false })).toEqual(chats(false, false));
});

test('the tile of a chat mode lights at once, and goes out when Twitch refuses', async () => {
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
  await toggle(async on => expect(on).toBe(true));
  expect(seen).toEqual([true, false, true]);
  expect(chatModes.sub).toBe(true);
});
