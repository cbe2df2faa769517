/*
 * Joins Kick's chat reader and its API into one platform adapter. Reading follows the connection's
 * settings through `apply`, while posting and moderating first settle which account acts: one of
 * the further accounts, or null for the first one. For moderation `prepare` makes that choice
 * once, and its result is handed to the action that follows.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { toText } from '#shared/settings/rules.ts';
import type { KickChat } from '../connectors/kick/index.ts';
import { type PlatformAdapter, refuse } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import type { KickAccount, KickApi } from './kickAccount/api.ts';
import { signInFirst } from './signInFirst.ts';

const USUAL_TIMEOUT_S = 600;

interface Deps {
  store: Pick<Store, 'kickAuth' | 'connections'>;
  signedIn: () => boolean;
  /** Whose chat is read where the streamer typed this name. */
  channelToRead: (typed: string) => string;
  chat: Pick<KickChat, 'connect' | 'disconnect'>;
  api: KickApi;
  /** One of the streamer's other accounts, with a key that works. */
  extraAccount: (channelId: string) => Promise<{ token: string; accountId?: unknown } | null>;
  t: Translate;
}

/** Kick has no shared bot account: the streamer's own posts, whoever is chosen. */
export function createKickAdapter(deps: Deps): PlatformAdapter {
  const { store, signedIn, channelToRead, chat, api, extraAccount, t } = deps;

  // Null without a `channelId`, and also where `extraAccount` finds none. The callers then act as
  // the first account, provided it is signed in.
  async function accountOf(channelId?: string): Promise<KickAccount | null> {
    const account = channelId ? await extraAccount(channelId) : null;
    return account && { token: account.token, broadcaster: toText(account.accountId) };
  }

  // `prepared` is what `prepare` below returned, which the adapter's interface passes along
  // untyped.
  const acting = (prepared: unknown) => prepared as KickAccount | null;

  // Refuses with status 400 before Kick is asked, for instance "userId required".
  function need(id: string | undefined, name: string) {
    if (!id) throw refuse(400, `${name} required`);
    return String(id);
  }

  return {
    id: 'kick',
    account() {
      const { tokens, user } = store.kickAuth;
      return {
        id: user?.userId,
        name: user?.name || store.connections.kick.channel,
        otherNames: [store.connections.kick.channel],
        channelId: tokens?.fromAccount ?? '',
      };
    },
    signedIn,
    apply({ conn, onChat, onStatus }) {
      // An empty name stands for nothing to read, be it switched off or decided by
      // `channelToRead`; both end in idle.
      const channel = conn.enabled ? channelToRead(toText(conn.channel)) : '';
      if (channel) return void chat.connect(channel, onChat, onStatus);
      chat.disconnect();
      onStatus({ platform: 'kick', state: 'idle' });
    },

    sendBlocked: signInFirst('Kick', signedIn, t),
    async sendChat(text, { channelId }) {
      const account = await accountOf(channelId);
      // A further account posts with its own key, so the first one needn't be signed in for it.
      if (!account && !signedIn()) throw new Error('kick not connected');
      return api.sendChat(text, 'user', account);
    },

    mod: {
      async prepare(_action, { channelId }) {
        const account = await accountOf(channelId);
        if (!account && !signedIn()) throw refuse(401, 'Kick not connected');
        return account;
      },
      deleteMessage: async ({ messageId }, account) =>
        api.deleteMessage(need(messageId, 'messageId'), acting(account)),
      // A missing, zero or unreadable duration becomes 600 seconds, which the API turns into 10
      // minutes.
      timeout: async ({ userId, durationSec, reason }, account) =>
        api.timeoutUser(
          need(userId, 'userId'),
          Number(durationSec) || USUAL_TIMEOUT_S,
          reason,
          acting(account),
        ),
      ban: async ({ userId, reason }, account) =>
        api.banUser(need(userId, 'userId'), reason, acting(account)),
      unban: async ({ userId }, account) => api.unbanUser(need(userId, 'userId'), acting(account)),
    },
  };
}
