/*
 * Posts chat messages and carries out moderation on Twitch behind the app's common platform
 * interface. A message first resolves the channel it goes to, then who speaks: the streamer, the
 * shared bot through the relay, or the streamer's own bot account. Moderation takes two steps:
 * `prepare` resolves the acting account, and the other `mod` methods expect that result as their
 * `acting` argument. Accounts are read from the store or asked for at each use, so a new sign-in
 * counts from the next call on.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { clamp, cut, own, toText } from '#shared/settings/rules.ts';
import type { TwitchAuth } from '../connectors/twitchAuth.ts';
import { SHARED_BOT_LOGIN } from '../platforms/botRules/index.ts';
import { failed, type ModArgs, type PlatformAdapter, refuse, type Sender } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import { signInFirst } from './signInFirst.ts';

/**
 * Fourteen days, 1,209,600 seconds, is the longest timeout that Twitch accepts.
 */
const LONGEST_TIMEOUT_S = 14 * 24 * 3600;
const USUAL_TIMEOUT_S = 600;
const REASON_MAX = 500;

/** One of the streamer's channels, and who acts in it. */
interface Acting {
  clientId: string;
  token: string;
  /** A moderator must own the key, and a broadcaster always moderates their own channel. */
  userId: string;
}

interface Deps {
  store: Pick<Store, 'twitchAuth' | 'twitchBotAuth' | 'settings' | 'connections'>;
  /** Of the key in use. */
  clientId: () => string;
  /** The app's own: the streamer's bot account signs in with it. */
  ownClientId: () => string;
  auth: Pick<TwitchAuth, 'helix' | 'sendChatMessage'>;
  /** Posts as the service's shared bot. */
  relay: { configured(): boolean; post(channel: string, userToken: string, text: string): Promise<unknown> };
  botHealth: { success(): void; failure(reason: unknown): void };
  extraAccount(channelId: string): Promise<{ token: string; accountId: string; clientId: string } | null>;
  t: Translate;
}

/** Posts and moderates on Twitch. */
export function createTwitchAdapter(deps: Deps): PlatformAdapter {
  const { store, clientId, ownClientId, auth, relay, botHealth, extraAccount, t } = deps;

  // Gives null unless both the token and the user id are there, so callers never hold half an
  // account. The client id travels with the token because Twitch refuses a token sent with another
  // app's id.
  function accountOf({ tokens, user }: Store['twitchBotAuth'], client: string): Acting | null {
    if (!tokens?.access_token || !user?.user_id) return null;
    return { token: tokens.access_token, userId: user.user_id, clientId: client };
  }
  const signedIn = () => Boolean(store.twitchAuth.tokens?.access_token);
  const firstAccount = () => accountOf(store.twitchAuth, clientId());
  const ownBot = () => accountOf(store.twitchBotAuth, ownClientId());

  // Falls back to the first account where no channel id is given or no extra account is found. An
  // extra account without an account id gives null instead, so nothing is done in the wrong
  // channel.
  async function actingIn(channelId: string | undefined): Promise<Acting | null> {
    const extra = channelId ? await extraAccount(channelId) : null;
    if (!extra) return firstAccount();
    const { token, accountId, clientId: client } = extra;
    return accountId ? { token, userId: accountId, clientId: client || clientId() } : null;
  }

  /** The bot's status light follows every try. */
  async function withHealth(post: () => Promise<unknown>) {
    try {
      await post();
      botHealth.success();
    } catch (error) {
      botHealth.failure((error as Error).message);
      // Thrown on, so that `sendChat` can try another sender and its caller learns of the last
      // failure.
      throw error;
    }
  }

  // The check for a client id stands outside `withHealth`, so a missing one leaves the status
  // light as it was.
  function sendAs(sender: Acting, channel: Acting, text: string) {
    if (!sender.clientId) throw new Error(t('Twitch client ID is not configured'));
    return withHealth(() =>
      auth.sendChatMessage(sender.clientId, sender.token, channel.userId, sender.userId, text),
    );
  }

  async function sendChat(text: string, { channelId, account }: Sender) {
    const streamer = await actingIn(channelId);
    if (!streamer) throw new Error(t('Twitch is not connected'));
    // Just these two values override the saved setting; whatever else `account` holds, the setting
    // decides.
    const chosen =
      account === 'bot' || account === 'broadcaster' ? account : store.settings.sendaroBot.account;
    if (chosen === 'broadcaster') return sendAs(streamer, streamer, text);
    // A failed relay post is logged and not thrown, and the message then goes out through the own
    // bot or, without one, as the streamer. The status light ends on the result of that second
    // try.
    if (relay.configured()) {
      try {
        return await withHealth(() => relay.post(streamer.userId, streamer.token, text));
      } catch (error) {
        console.warn('[BOT] the shared bot could not post:', (error as Error).message);
      }
    }
    return sendAs(ownBot() ?? streamer, streamer, text);
  }

  /** Everything but a success is Twitch's refusal; without an answer nothing was attempted. */
  async function moderate(
    acting: Acting,
    what: string,
    request: { method: string; path: string; query?: object; json?: object },
  ) {
    const { clientId: client, token, userId } = acting;
    // The request's own query is spread last, so it adds to the two ids and would win over them
    // under the same name.
    const query = new URLSearchParams({ broadcaster_id: userId, moderator_id: userId, ...request.query });
    const { method, json } = request;
    const { status, body } = await auth
      .helix(client, token, `${request.path}?${query}`, { method, json })
      .catch(error => {
        throw refuse(500, error.message);
      });
    const said = toText(own(body, 'message'));
    // The last argument stays empty where Twitch gave no reason, while the message falls back to
    // words such as "delete failed".
    if (status < 200 || status > 299) throw failed(status, said || `${what} failed`, said);
  }

  const userOf = ({ userId }: ModArgs) => {
    if (!userId) throw refuse(400, 'userId required');
    return String(userId);
  };
  // A missing `duration` or `reason` is undefined and drops out of the JSON. Without a duration
  // Twitch bans for good, so `timeout` must pass one.
  const ban = (acting: unknown, what: string, args: ModArgs, duration?: number) =>
    moderate(acting as Acting, what, {
      method: 'POST',
      path: '/moderation/bans',
      json: {
        data: {
          user_id: userOf(args),
          duration,
          reason: args.reason ? cut(String(args.reason), REASON_MAX) : undefined,
        },
      },
    });

  return {
    id: 'twitch',
    // With nobody signed in the id is undefined and `channelId` is empty, but the shared bot's
    // login is still listed.
    account() {
      const { tokens, user } = store.twitchAuth;
      const bot = store.twitchBotAuth.user;
      return {
        id: user?.user_id,
        name: user?.display_name || user?.login,
        otherNames: [user?.login, store.connections.twitch.channel, bot?.display_name, bot?.login],
        botLogins: [SHARED_BOT_LOGIN, bot?.login?.toLowerCase()],
        channelId: tokens?.fromAccount ?? '',
      };
    },
    signedIn,
    isOn: signedIn,
    sendBlocked: signInFirst('Twitch', () => firstAccount() !== null, t),
    sendChat,
    mod: {
      async prepare(_action, { channelId }) {
        const acting = await actingIn(channelId);
        if (!acting) throw refuse(401, 'Twitch not connected');
        return acting;
      },
      async deleteMessage({ messageId }, acting) {
        // Without it Twitch would clear the whole chat.
        if (!messageId) throw refuse(400, 'messageId required');
        await moderate(acting as Acting, 'delete', {
          method: 'DELETE',
          path: '/moderation/chat',
          query: { message_id: messageId },
        });
      },
      // A duration that is missing, 0 or no number becomes 600 seconds; -5 becomes 1, and
      // 2,000,000 becomes 1,209,600.
      timeout: async (args, acting) =>
        ban(
          acting,
          'timeout',
          args,
          clamp(Number(args.durationSec) || USUAL_TIMEOUT_S, 1, LONGEST_TIMEOUT_S),
        ),
      ban: async (args, acting) => ban(acting, 'ban', args),
      unban: async (args, acting) =>
        moderate(acting as Acting, 'unban', {
          method: 'DELETE',
          path: '/moderation/bans',
          query: { user_id: userOf(args) },
        }),
    },
  };
}
