import { itemsOf, toText } from '#shared/settings/rules.ts';

interface Written {
  platform?: unknown;
  channelId?: unknown;
  sentTo?: unknown;
}

/** Where a line is answered: the streamer may have sent it to several chats at once. */
export const chatsOf = ({ platform, sentTo }: Written): string[] =>
  sentTo ? itemsOf(sentTo).map(toText) : [toText(platform)];

/** The account whose chat an answer belongs to. Another platform knows nothing of this one's. */
export const channelIn = (chat: string, { platform, channelId }: Written) =>
  (chat === platform && toText(channelId)) || undefined;
