/*
 * Wires YouTube around a set of chats: one for the first channel, made at once, and more on
 * request for further accounts. The chats share the auth, the free reader, the stickers and the
 * usage counter. Sign-in works with the first chat, while the viewer counts get the whole set.
 * Stopping ends the counts, then the chats, then the usage.
 */
import { createYoutubeAdapter } from '../../adapters/youtube.ts';
import { isStandIn } from '../../connectors/serviceAddresses.ts';
import {
  createStickers,
  createYoutubeChat,
  createYoutubeHeard,
  type YoutubeChat,
} from '../../connectors/youtube/index.ts';
import { createYoutubeAuth } from '../../connectors/youtubeAuth/index.ts';
import { createYoutubeFree } from '../../connectors/youtubeFree/index.ts';
import { createYoutubeUsage } from '../../connectors/youtubeUsage/index.ts';
import { createYtStream } from '../../connectors/ytStream/index.ts';
import { createYoutubeViewers } from '../../features/analytics/watchingNow/youtube.ts';
import { createYoutubeClients, createYoutubeSignIn } from '../../signIns/youtube/index.ts';
import { mountYoutubeRoutes } from '../routes/youtube.ts';
import type { Ground, Wired } from './ground.ts';

/** YouTube's chat from the website, and all that takes a sign-in. */
export function wireYoutube(ground: Ground) {
  const { keeper, build, switches, services, service, store, config, hub, wake, notifications, account, t } =
    ground;
  const clients = createYoutubeClients({ store, config });
  const usage = createYoutubeUsage({
    keeper,
    version: build.version(),
    ownProject: clients.own,
    service,
    mayReport: !switches.sandbox && (!switches.underTest || isStandIn('sendaro', services)),
  });
  const auth = createYoutubeAuth({ addresses: services, usage, t });
  const free = createYoutubeFree({ addresses: services });
  const openStream = createYtStream({ addresses: services });
  const stickers = createStickers({ addresses: services });

  /** The first channel's, and those of further accounts while they are read. */
  const chats = new Set<YoutubeChat>();
  const heard = createYoutubeHeard(keeper);
  // Counts upwards and never back, so each chat has its own name for wake-ups: the first is
  // 'youtube chat #1', the next '#2', even if an earlier one has gone.
  let made = 0;
  function createChat() {
    const name = `youtube chat #${++made}`;
    const chat = createYoutubeChat({
      heard,
      auth,
      free,
      openStream,
      stickers,
      usage,
      // Looks at other platforms only: with Twitch live it is true, with YouTube alone live it is
      // false.
      isLiveElsewhere: () =>
        Object.entries(hub.liveState().platforms).some(([id, { live }]) => live && id !== 'youtube'),
      t,
      onWake: reconnect => wake.onWake(name, reconnect),
    });
    // The set holds the chat itself, not the wrapper that `createExtraChat` returns.
    chats.add(chat);
    return chat;
  }
  const chat = createChat();

  /** For one connection. */
  function createExtraChat() {
    // The wrapper has the same members but its own `disconnect`, which also takes the chat out of
    // the set. Calling `extra.disconnect` directly would leave it there, and it would still be
    // counted among the chats being read. Its wake-up hook isn't removed here.
    const extra = createChat();
    return {
      ...extra,
      disconnect() {
        extra.disconnect();
        chats.delete(extra);
      },
    };
  }

  const signIn = createYoutubeSignIn({ store, auth, clients, chat, hub, notifications, account, t });
  const { getAccessToken } = signIn;
  // Gets the set itself, not a copy, so chats added or removed later are seen without telling it.
  const viewers = createYoutubeViewers({
    chat,
    chats,
    hub,
    auth,
    free,
    usage,
    getAccessToken,
  });

  const { extraAccount } = hub.connections;
  // `askStream` comes after the spread and so wins over one in the adapter.
  hub.platforms.register({
    ...createYoutubeAdapter({ store, chat, auth, getAccessToken, extraAccount, t }),
    askStream: viewers.poll,
  });

  const wired: Wired = {
    hello: { youtubeAuth: signIn.view },
    routes: ({ route, app }) => mountYoutubeRoutes(route, app, { ...ground, auth, clients, signIn }),
    start() {
      // Runs before the viewer counts start, which use the access token of this sign-in.
      signIn.dropSharedLogin();
      viewers.start();
    },
    stop() {
      viewers.stop();
      // Calls `disconnect` of the chats themselves, which doesn't go through the wrapper, so the
      // set isn't changed by it during the loop.
      for (const one of chats) one.disconnect();
      // Returned so that the caller can wait for it if it is a promise.
      return usage.stop();
    },
  };
  return { ...wired, auth, free, usage, signIn, chat, createExtraChat };
}
