import type { YoutubeLiveChat } from '#shared/contract/signIns.ts';
import type { ActiveLiveChat } from '../youtubeAuth/index.ts';

export const NO_CHAT: YoutubeLiveChat = {
  liveChatId: null,
  broadcastId: null,
  channelId: null,
  startedAt: 0,
};

/** The broadcast that a connection follows. */
export function createFollowing() {
  let chat = NO_CHAT;
  let onAir = false;

  return {
    chat: () => chat,
    isOnAir: () => onAir,
    /** Null once it is over. A standing one has its chat between two streams too. */
    openBroadcast: () => (onAir || chat.liveChatId ? chat.broadcastId : null),
    /** As the Data API tells it. */
    followChat({ onAir: isOn, ...found }: ActiveLiveChat) {
      chat = { ...found, channelId: found.channelId || null };
      onAir = isOn;
    },
    /** As the website tells it. */
    see(broadcastId: string) {
      if (chat.broadcastId !== broadcastId) chat = { ...NO_CHAT, channelId: chat.channelId, broadcastId };
      onAir = true;
    },
    /** It is over. The broadcast stays known until there is a new one. */
    leave() {
      chat = { ...chat, liveChatId: null };
      onAir = false;
    },
    forget() {
      chat = NO_CHAT;
      onAir = false;
    },
  };
}
export type Following = ReturnType<typeof createFollowing>;
