/*
 * Fits Kick's chat connection and its API to the adapter that the hub works with. apply opens or
 * closes the chat. Sending and moderating first settle who acts: accountOf looks up an extra
 * account by channelId, while null stands for the main sign-in, which signedIn must then confirm.
 * Moderation takes two calls, since each step expects as its second argument what prepare
 * answered.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { toText } from '#shared/settings/rules.ts';
import type { KickChat } from '../../connectors/kick/index.ts';
import type { PlatformAdapter } from '../adapter.ts';
import { refuse } from '../errors.ts';
import type { KickAccount, KickApi } from '../kick/api.ts';

const USUAL_TIMEOUT_S = 600;

interface Deps {
  signedIn: () => boolean;
  chat: Pick<KickChat, 'connect' | 'disconnect'>;
  api: KickApi;
  /** One of the streamer's other accounts, with a key that works. */
  extraAccount: (channelId: string) => Promise<{ token: string; accountId?: unknown } | null>;
  t: Translate;
}

/** Kick has no shared bot account: the streamer's own posts, whoever is chosen. */
export function createKickAdapter({ signedIn, chat, api, extraAccount, t }: Deps): PlatformAdapter {
  // Without a channelId nothing is looked up, and the API calls are handed null in place of an
  // account.
  async function accountOf(channelId?: string): Promise<KickAccount | null> {
    const account = channelId ? await extraAccount(channelId) : null;
    return account && { token: account.token, broadcaster: toText(account.accountId) };
  }

  // Narrows the id to a string for the API. The steps that call it are async, so its error reaches
  // the caller as a rejected promise, before any request is made.
  function needUser(userId?: string) {
    if (!userId) throw refuse(400, 'userId required');
    return userId;
  }

  return {
    id: 'kick',
    apply({ conn, onChat, onStatus }) {
      // Switched off and switched on without a channel end the same way: disconnected and idle.
      const channel = conn.enabled ? toText(conn.channel) : '';
      if (channel) return void chat.connect(channel, onChat, onStatus);
      chat.disconnect();
      onStatus({ platform: 'kick', state: 'idle' });
    },

    // Has to answer at once, so a channelId is taken at its word here; the lookup, which takes a
    // promise, is left to sendChat.
    sendBlocked: ({ channelId }) =>
      channelId || signedIn()
        ? ''
        : t("{name} isn't signed in, so the bot can't post there. Sign in on the bot's General page.", {
            name: 'Kick',
          }),
    async sendChat(text, { channelId }) {
      const account = await accountOf(channelId);
      if (!account && !signedIn()) throw new Error('kick not connected');
      return api.sendChat(text, 'user', account);
    },

    mod: {
      // Null is a valid answer too: the steps then act with the main sign-in.
      async prepare(_action, { channelId }) {
        const account = await accountOf(channelId);
        if (!account && !signedIn()) throw refuse(401, 'Kick not connected');
        return account;
      },
      async deleteMessage({ messageId }, account) {
        if (!messageId) throw refuse(400, 'messageId required');
        await api.deleteMessage(messageId, account as KickAccount | null);
      },
      // A duration of 0 counts as none given, so it also becomes 600 seconds.
      timeout: async ({ userId, durationSec, reason }, account) =>
        api.timeoutUser(
          needUser(userId),
          durationSec || USUAL_TIMEOUT_S,
          reason,
          account as KickAccount | null,
        ),
      ban: async ({ userId, reason }, account) =>
        api.banUser(needUser(userId), reason, account as KickAccount | null),
      unban: async ({ userId }, account) => api.unbanUser(needUser(userId), account as KickAccount | null),
    },
  };
}
