/*
 * Builds two ways into Kick that share one ground: reading a channel's chat, which starts from a
 * name, and the signed-in side with its session, API and follows. Both deliver to the hub. The
 * adapter registered there joins them, and the viewer count is asked through the chat and the
 * site. Further chat readers can be made for more accounts, each with a wake-up entry of its own.
 */
import { createKickAdapter } from '../../adapters/index.ts';
import { createKickApi } from '../../adapters/kickAccount/api.ts';
import { kickChatChannel } from '../../adapters/kickAccount/chatChannel.ts';
import { createKickFollows } from '../../adapters/kickAccount/follows.ts';
import { createKickSession } from '../../adapters/kickAccount/session.ts';
import { createKickSignIn } from '../../adapters/kickAccount/signIn.ts';
import { createFollowSubscription } from '../../adapters/kickAccount/subscription.ts';
import { createKickChat, createKickSite, createKnownChannels } from '../../connectors/kick/index.ts';
import { createKickAuth } from '../../connectors/kickAuth/index.ts';
import { createKickViewers } from '../../features/analytics/watchingNow/kick.ts';
import type { FetchInit } from '../../shell/index.ts';
import { mountKickRoutes } from '../routes/kick.ts';
import type { Ground, Wired } from './ground.ts';

/** Kick's chat by the channel's name, and all that takes a sign-in. */
export function wireKick(ground: Ground) {
  const { shell, keeper, build, services, store, config, hub, wake, account, t } = ground;
  const relay = config.CHAT_RELAY_URL;
  const site = createKickSite({
    addresses: services,
    // The partition is asked for at every request and not kept from the start.
    fetch: (address, init) => shell.partition().fetch(address, init as FetchInit),
  });
  const knownChannels = createKnownChannels(keeper);
  const kick = createKickAuth({ addresses: services, port: build.PORT, t });

  const session = createKickSession({
    store,
    kick,
    account,
    broadcast: hub.broadcast,
    relay,
    builtInClientId: config.KICK_CLIENT_ID,
  });
  const api = createKickApi({ session, kick, t });
  const subscription = createFollowSubscription({ store, session, kick });
  const follows = createKickFollows({
    session,
    subscription,
    relay,
    onChat: hub.onChat,
    onWake: reconnect => wake.onWake('kick follows', reconnect),
  });
  const signIn = createKickSignIn({ store, session, follows, subscription, kick, account });

  // Numbers the wake-up entries, so that each reader registers under a different name: `kick chat
  // #1`, then `kick chat #2`.
  let chats = 0;
  /** Reads one more channel, for a further account. */
  const createChat = (first?: { followsAreNamed: () => boolean; onStream: () => void }) =>
    createKickChat({
      site,
      addresses: services,
      knownChannels,
      onWake: reconnect => wake.onWake(`kick chat #${++chats}`, reconnect),
      t,
      ...first,
    });
  // Only this first reader is given the two extras; those made later for further accounts go
  // without them.
  const chat = createChat({
    followsAreNamed: session.followsAreNamed,
    // `viewers` is made just below, from this chat. That works as long as the callback isn't
    // called during creation.
    onStream: () => void viewers.poll(),
  });
  const viewers = createKickViewers({ chat, site, ownChannel: api.ownChannel, hub });

  const channelToRead = (typed: string) => kickChatChannel(typed, account()?.view() ?? null);
  /** The account's connections may have been switched since. */
  function followAccount() {
    // A channel that is already being read is left alone, since applying the platform again would
    // be needless. Names are compared trimmed and in lower case: `Foo ` to read and `foo` being
    // read are the same. No channel to read and none being read also count as equal.
    const { enabled, channel } = store.connections.kick;
    if (!enabled || hub.connections.isPaused('kick')) return;
    const isRead = channelToRead(channel).trim().toLowerCase() === (chat.currentChannel() ?? '');
    if (!isRead) hub.connections.applyPlatform('kick');
  }

  // The adapter's `mod` is taken from what registering gives back, for `timeoutUser` below.
  const { mod } = hub.platforms.register({
    ...createKickAdapter({
      store,
      signedIn: session.connected,
      channelToRead,
      chat,
      api,
      extraAccount: hub.connections.extraAccount,
      t,
    }),
    askStream: viewers.poll,
  });
  /** In the channel of this further account, or the first one. */
  async function timeoutUser(userId: number, durationSec: number, reason: string, channelId?: string) {
    // The account for the channel is prepared first and then passed to the timeout. Without `mod`,
    // or without a `timeout` in it, nothing happens and the result is `undefined`; callers get no
    // error.
    const account = await mod?.prepare('timeout', { channelId });
    return mod?.timeout?.({ userId: String(userId), durationSec, reason }, account);
  }

  const wired: Wired = {
    hello: { kickAuth: session.view },
    routes: ({ route, app }) => mountKickRoutes(route, app, { ...ground, kick, session, signIn }),
    start() {
      follows.start();
      viewers.start();
    },
    // In reverse of the start, and the chat goes last because the viewer count is made on top of
    // it.
    stop() {
      viewers.stop();
      follows.stop();
      chat.disconnect();
    },
  };
  // Beside the wired part, other features get the pieces themselves, such as `createChat` for
  // further accounts.
  return { ...wired, site, chat, createChat, session, api, follows, followAccount, timeoutUser };
}
