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

  return {
    chat: () => chat,
    /** As the Data API tells it. */
    take(found: ActiveLiveChat) {
      chat = { ...found, channelId: found.channelId || null };
    },
    /** As the website tells it. */
    see(broadcastId: string) {
      if (chat.broadcastId !== broadcastId) chat = { ...NO_CHAT, channelId: chat.channelId, broadcastId };
    },
    /** Its chat is over. The broadcast stays known until there is a new one. */
    leave() {
      chat = { ...chat, liveChatId: null };
    },
    forget() {
      chat = NO_CHAT;
    },
  };
}
export type Following = ReturnType<typeof createFollowing>;
