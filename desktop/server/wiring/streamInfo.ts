import { createStreamInfo } from '../../features/streamInfo/index.ts';
import { mountStreamInfoRoutes } from '../routes/streamInfo.ts';
import { createStreamInfoAdapters } from '../streamInfoAdapters.ts';
import type { Ground, Platforms, Wired } from './ground.ts';

/** Title, category and tags on every platform at once. */
export function wireStreamInfo({ store, hub, t }: Ground, { twitch, kick, youtube }: Platforms) {
  const { auth, chat, signIn } = youtube;
  const adapters = createStreamInfoAdapters({
    store,
    twitch: twitch.actions,
    kick: kick.api,
    youtube: { auth, chat, getAccessToken: signIn.getAccessToken },
    otherAccounts: hub.connections.otherAccounts,
    t,
  });
  const streamInfo = createStreamInfo({ adapters, t });
  const shareStreamInfo = (info: { title: string; category: string }) => hub.tell('streamInfoSet', info);

  const wired: Wired = {
    routes: ({ route }) =>
      mountStreamInfoRoutes(route, { streamInfo, twitch: twitch.actions, shareStreamInfo, t }),
  };
  return { ...wired, streamInfo };
}
