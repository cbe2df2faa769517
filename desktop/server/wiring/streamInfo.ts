/*
 * Joins the platforms' adapters into one streamInfo object, which the routes use to read and
 * change what a stream is called. YouTube gets its broadcast and next title from the relay's
 * youtubeTitles, so the relay has to be wired first.
 */
import { isSent } from '#shared/live.ts';
import { createStreamInfo } from '../../features/streamInfo/index.ts';
import { mountStreamInfoRoutes } from '../routes/streamInfo.ts';
import { createStreamInfoAdapters } from '../streamInfoAdapters.ts';
import type { Ground, Platforms, Wired } from './ground.ts';
import type { wireRelay } from './relay.ts';

interface Others extends Platforms {
  relay: Pick<ReturnType<typeof wireRelay>, 'youtubeTitles'>;
}

/** Title, category and tags on every platform at once. */
export function wireStreamInfo({ store, hub, t }: Ground, { twitch, kick, youtube, relay }: Others) {
  const { auth, chat, signIn } = youtube;
  const adapters = createStreamInfoAdapters({
    store,
    twitch: twitch.actions,
    kick: kick.api,
    youtube: { auth, chat, getAccessToken: signIn.getAccessToken, live: relay.youtubeTitles },
    isStreaming: () => isSent(hub.live.view().phase),
    otherAccounts: hub.connections.otherAccounts,
    t,
  });
  const streamInfo = createStreamInfo({ adapters, onTitle: relay.youtubeTitles.nextTitle.share, t });
  // The wiring of the account's shares listens for 'streamInfoSet' and pushes the info on, so this
  // is how a title set here reaches the account.
  const shareStreamInfo = (info: { title: string; category: string }) => hub.tell('streamInfoSet', info);

  const wired: Wired = {
    routes: ({ route }) =>
      mountStreamInfoRoutes(route, { streamInfo, twitch: twitch.actions, shareStreamInfo, t }),
  };
  return { ...wired, streamInfo };
}
