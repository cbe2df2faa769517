import type { TwitchBotModStatus } from '#shared/contract/bot.ts';
import { useFrame } from '../../../live/index.tsx';
import { refreshPlatforms, usePlatforms } from '../../../services/platforms.ts';
import { useBot } from '../useBot.ts';
import { canAnswer, chatsOf } from './chats.ts';

/** The chats that the bot may answer in, as far as the app knows of them by now. */
export function useChats(twitchMod: TwitchBotModStatus | null = null) {
  const { bot } = useBot();
  useFrame('auth', refreshPlatforms);
  useFrame('kickAuth', refreshPlatforms);
  useFrame('youtubeAuth', refreshPlatforms);
  const chats = chatsOf(bot.platforms, usePlatforms(), twitchMod);
  return {
    chats,
    isChecking: chats.some(({ state }) => state === 'unchecked'),
    answering: chats.filter(chat => chat.on && canAnswer(chat)),
    /** Switched on, whether somebody is signed in there or not. */
    talk: chats.filter(({ on, state }) => on && state !== 'readonly').map(({ id }) => id),
  };
}
export type Chats = ReturnType<typeof useChats>;
