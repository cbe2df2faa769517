import type { ShownMessage } from '#shared/contract/hub.ts';
import type { TwitchAccount, TwitchActions } from '../../adapters/index.ts';

interface Deps {
  twitch: TwitchActions;
  /** Null for the first account of a platform. */
  extraAccount(channelId: string): Promise<TwitchAccount | null>;
}

/** Asks Twitch as the channel in which the line was written. */
export const createAskTwitch =
  ({ twitch, extraAccount }: Deps) =>
  async <T>(
    { platform, channelId }: Partial<ShownMessage>,
    question: (twitch: TwitchActions) => Promise<T>,
  ): Promise<T> => {
    const account = platform === 'twitch' && channelId ? await extraAccount(channelId) : null;
    return twitch.asChannel(account, () => question(twitch));
  };
export type AskTwitch = ReturnType<typeof createAskTwitch>;
