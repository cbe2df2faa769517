import type { ChatMessage } from '#shared/records.ts';
import type { Store } from '../store/index.ts';

export type ChannelStore = Pick<Store, 'twitchAuth' | 'youtubeAuth' | 'kickAuth' | 'connections'>;

function firstAccount(platform: string, store: ChannelStore) {
  switch (platform) {
    case 'twitch':
      return { signIn: store.twitchAuth, typed: '' };
    case 'kick':
      return { signIn: store.kickAuth, typed: store.connections.kick.channel };
    case 'youtube':
      return { signIn: store.youtubeAuth, typed: '' };
    default:
      return null;
  }
}

/**
 * Says which of the streamer's accounts a record came from, so that replies and timeouts go back there. Records
 * of further accounts arrive with their own stamp, which stays.
 */
export function stampChannel(message: ChatMessage, store: ChannelStore) {
  if (message.channelName !== undefined) return;
  const account = firstAccount(message.platform, store);
  if (!account) return;
  const { tokens, user } = account.signIn;
  const { display_name, login, name, title } = (user ?? {}) as Record<string, unknown>;
  message.channelId = tokens?.fromAccount ?? '';
  message.channelName = String(display_name || login || name || title || account.typed || '');
}
