import type { ActiveLiveChat } from '../youtubeAuth/index.ts';

/** The broadcast that a connection follows. A stream that only the website shows yet has no live-chat id. */
export interface LiveChat {
  liveChatId: string | null;
  broadcastId: string | null;
  channelId: string | null;
  /** Milliseconds; 0 while unknown. */
  startedAt: number;
}

export function createFollowing() {
  const none: LiveChat = { liveChatId: null, broadcastId: null, channelId: null, startedAt: 0 };
  let chat = none;

  return {
    chat: () => chat,
    /** As the Data API tells it. */
    take(found: ActiveLiveChat) {
      chat = { ...found, channelId: found.channelId || null };
    },
    /** As the website tells it. */
    see(broadcastId: string) {
      if (chat.broadcastId !== broadcastId) chat = { ...none, channelId: chat.channelId, broadcastId };
    },
    /** Its chat is over. The broadcast stays known until there is a new one. */
    leave() {
      chat = { ...chat, liveChatId: null };
    },
    forget() {
      chat = none;
    },
  };
}
export type Following = ReturnType<typeof createFollowing>;
