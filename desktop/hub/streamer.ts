import type { ChatMessage } from '#shared/records.ts';
import { loginKey } from '../platforms/botRules/index.ts';
import type { Store } from '../store/index.ts';
import type { ExtraAccounts } from './joining.ts';

interface Deps {
  store: Pick<Store, 'twitchAuth' | 'youtubeAuth' | 'kickAuth' | 'instagramAuth' | 'connections'>;
  accounts: () => Pick<ExtraAccounts, 'rows'> | undefined;
}

/**
 * Whether the streamer wrote this, on whichever account is connected. Only what nobody else can have tells: an id, or the
 * handle where chat comes without one.
 */
export const createIsStreamer = ({ store, accounts }: Deps) => {
  const idOf: { [platform: string]: () => string | undefined } = {
    twitch: () => store.twitchAuth.user?.user_id,
    youtube: () => store.youtubeAuth.user?.channelId,
    kick: () => store.kickAuth.user?.userId,
  };

  return ({ platform, platformUserId, uniqueId, userName }: ChatMessage): boolean => {
    const isHandle = (own: string | undefined, handle: unknown) =>
      Boolean(own) && loginKey(own) === loginKey(handle);
    if (platform === 'tiktok') return isHandle(store.connections.tiktok.username, uniqueId);
    if (platform === 'instagram') return isHandle(store.instagramAuth.user?.username, userName);
    if (!platformUserId) return false;
    const further = accounts()?.rows(platform) ?? [];
    return (
      platformUserId === idOf[platform]?.() || further.some(({ accountId }) => accountId === platformUserId)
    );
  };
};
