/*
 * Connects YouTube's chat and moderation to the app's common platform interface. Each request
 * first settles which account it is for: another account of the streamer when `extraAccount` finds
 * one, otherwise the first. Moderation takes two steps: `prepare` checks the sign-in and the chat
 * and gathers token, chat and account name, and the action then works from that result alone. Bans
 * leave their id in a map that lives as long as the adapter, and `unban` draws on it.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own, toText } from '#shared/settings/rules.ts';
import type { YoutubeChat } from '../connectors/youtube/index.ts';
import { GoogleRefusal, type YoutubeAuth } from '../connectors/youtubeAuth/index.ts';
import { failed, type PlatformAdapter, refuse } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import { signInFirst } from './signInFirst.ts';

const USUAL_TIMEOUT_S = 60;
const LONGEST_TIMEOUT_S = 300;

type Chat = Pick<
  YoutubeChat,
  'connect' | 'disconnect' | 'sendMessage' | 'currentChat' | 'openBroadcast' | 'apiMessageId'
>;

interface Deps {
  store: Pick<Store, 'youtubeAuth'>;
  chat: Chat;
  auth: Pick<YoutubeAuth, 'deleteLiveChatMessage' | 'banLiveChatUser' | 'unbanLiveChatUser'>;
  getAccessToken: (options?: { forceRefresh: boolean }) => Promise<string | null>;
  /** One of the streamer's other accounts, with a key that works and the copy that follows its chat. */
  extraAccount: (channelId: string) => Promise<{ token: string; conn: unknown } | null>;
  t: Translate;
}

/** What a moderation step needs. */
interface Prepared {
  token: string;
  /** Empty for a deletion without a live chat. */
  liveChatId: string;
  chat: Chat;
  /** Names the account in the memory of bans. */
  account: string;
}

export function createYoutubeAdapter(deps: Deps): PlatformAdapter {
  const { store, chat, auth, getAccessToken, extraAccount, t } = deps;
  const signedIn = () => Boolean(store.youtubeAuth.tokens?.access_token);
  /** YouTube lifts a ban only by the id that it gave it, and names that id only once. */
  const bans = new Map<string, string>();
  // The first account has an empty name, so its keys start with the space; the same viewer banned
  // on two channels has two entries.
  const banKey = ({ account }: Prepared, viewer: string) => `${account} ${viewer}`;

  // Null means the first account, either because no channel was named or because `extraAccount`
  // knows none by that id. A failed sign-in there throws and reaches the caller.
  async function accountOf(channelId?: string) {
    const account = channelId ? await extraAccount(channelId) : null;
    if (!account) return null;
    // Never the first account's chat instead.
    if (!account.conn) throw new Error('no active live chat');
    return { token: account.token, chat: account.conn as Chat };
  }

  // The token may still be null here; `prepare` turns that into a 401, while an error on the way
  // to it becomes a 500.
  async function firstAccount() {
    if (!signedIn()) throw refuse(401, 'YouTube not connected');
    const token = await getAccessToken().catch((error: Error) => {
      throw refuse(500, error.message);
    });
    return { token, chat };
  }

  function needViewer(userId?: string) {
    if (!userId) throw refuse(400, 'userId (channelId) required');
    return userId;
  }

  return {
    id: 'youtube',
    account() {
      const { tokens, user } = store.youtubeAuth;
      return {
        id: user?.channelId,
        name: user?.title,
        otherNames: [user?.handle, user?.channelId],
        channelId: tokens?.fromAccount ?? '',
      };
    },
    signedIn,
    apply({ conn, onChat, onEvent, onStatus }) {
      if (conn.enabled && signedIn()) {
        // A function and not a value, so the chat reads the channel id as it is when needed, even
        // if the user becomes known only after connecting.
        const getChannelId = () => store.youtubeAuth.user?.channelId ?? null;
        chat.connect({ getAccessToken, getChannelId, freeFirst: true, onChat, onEvent, onStatus });
        return;
      }
      chat.disconnect();
      onStatus({ platform: 'youtube', state: signedIn() ? 'idle' : 'needs_auth' });
    },

    // Three answers: the chat's id, an empty text when no broadcast is open, and undefined when it
    // can't be told, as for any account but the first.
    openChat({ channelId }) {
      const isFirst = !channelId || channelId === store.youtubeAuth.tokens?.fromAccount;
      // Of one that can't be found while the stream runs, a try tells why.
      return isFirst ? (chat.currentChat().liveChatId ?? (chat.openBroadcast() ? undefined : '')) : undefined;
    },
    sendBlocked: signInFirst('YouTube', signedIn, t),
    async sendChat(text, { channelId }) {
      const account = await accountOf(channelId);
      // The first account's sign-in matters only if the message goes there; another account has
      // its own.
      if (!account && !signedIn()) throw new Error('youtube not authorized');
      return (account?.chat ?? chat).sendMessage(text);
    },

    mod: {
      async prepare(action, { channelId = '' }): Promise<Prepared> {
        const other = await accountOf(channelId);
        const { token, chat } = other ?? (await firstAccount());
        if (!token) throw refuse(401, 'YouTube token unavailable');
        const liveChatId = chat.currentChat().liveChatId ?? '';
        // Bans and timeouts are made in a live chat, so they stop here without one.
        if (!liveChatId && action !== 'delete') throw refuse(400, 'no active YouTube live chat');
        // `channelId` counts only if another account was really found. Otherwise the name is
        // empty, so that ban and unban form the same key.
        return { token, liveChatId, chat, account: other ? channelId : '' };
      },

      async deleteMessage({ messageId }, prepared) {
        if (!messageId) throw refuse(400, 'messageId required');
        const { token, chat } = prepared as Prepared;
        // When the id can't be looked up, the given one is tried as it is, and YouTube decides.
        const id = await chat.apiMessageId(messageId, token).catch(() => messageId);
        await auth.deleteLiveChatMessage(token, id).catch((error: Error) => {
          const { status, reason } = error instanceof GoogleRefusal ? error : { status: 0, reason: '' };
          const logged = reason ? `${error.message} (${reason})` : error.message;
          // A 403 keeps its status and gets translated words, since the user can act on it.
          // Everything else, network errors included, becomes a 502.
          throw status === 403 ? failed(403, t(error.message), logged) : failed(502, error.message, logged);
        });
      },
      async timeout({ userId, durationSec }, prepared) {
        const { token, liveChatId } = prepared as Prepared;
        // Missing or 0 gives 60 seconds, -5 gives 1 and 600 gives 300.
        const seconds = Math.min(LONGEST_TIMEOUT_S, Math.max(1, durationSec || USUAL_TIMEOUT_S));
        // The answer's id isn't kept, so `unban` can't lift a timeout; it runs out by itself.
        await auth.banLiveChatUser(token, liveChatId, needViewer(userId), seconds);
      },
      async ban({ userId }, prepared) {
        const viewer = needViewer(userId);
        const { token, liveChatId } = prepared as Prepared;
        const id = toText(own(await auth.banLiveChatUser(token, liveChatId, viewer), 'id'));
        // Without an id nothing is stored, and a later `unban` answers 409. A second ban of the
        // same viewer replaces the id.
        if (id) bans.set(banKey(prepared as Prepared, viewer), id);
      },
      async unban({ userId }, prepared) {
        const key = banKey(prepared as Prepared, needViewer(userId));
        const id = bans.get(key);
        if (!id) {
          throw refuse(
            409,
            t(
              'YouTube can only undo a ban from the app that made it, in the same session. Unban this viewer in YouTube Studio instead.',
            ),
          );
        }
        await auth.unbanLiveChatUser((prepared as Prepared).token, id);
        // Only after YouTube has agreed: if the call throws, the id is still there for another
        // try.
        bans.delete(key);
      },
    },
  };
}
