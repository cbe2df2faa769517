import type { HelloFeatures } from '#shared/contract/hub.ts';
import type { BuildInfo } from '../buildInfo.ts';
import type { Platforms } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import type { createAppState } from './appState.ts';
import type { Audience } from './audience/index.ts';
import type { ChatBuffers } from './chatBuffers.ts';
import type { ConnectionStatuses } from './connectionStatus.ts';
import type { HubFeatures } from './features.ts';
import type { HelloMembers } from './hello.ts';
import type { LiveStateKeeper } from './liveState.ts';
import type { Outbound } from './outbound/index.ts';

interface Deps {
  build: Pick<BuildInfo, 'appInfo'>;
  store: Pick<Store, 'settingsJson' | 'safeConnections'>;
  features: Partial<HubFeatures>;
  platforms: Platforms;
  live: LiveStateKeeper;
  appState: ReturnType<typeof createAppState>;
  audience: Audience;
  statuses: ConnectionStatuses;
  outbound: Outbound;
  buffers: ChatBuffers;
}

/** Where each member of the first frame comes from. All are read when a page connects. */
export function createHelloMembers(deps: Deps): HelloMembers {
  const { build, store, features, platforms, live, appState, audience, statuses, outbound, buffers } = deps;
  const feature =
    <Member extends keyof HelloFeatures>(member: Member) =>
    (): HelloFeatures[Member] | null =>
      features.hello?.[member]?.() ?? null;

  return {
    app: build.appInfo,
    platforms: platforms.snapshot,
    obsStream: feature('obsStream'),
    relayStatus: feature('relayStatus'),
    liveState: live.payload,
    ttsEngineDown: feature('ttsEngineDown'),
    connections: store.safeConnections,
    settings: store.settingsJson,
    twitchAuth: feature('twitchAuth'),
    twitchBotAuth: feature('twitchBotAuth'),
    sharedBot: feature('sharedBot'),
    spotifyAuth: feature('spotifyAuth'),
    nowplaying: feature('nowplaying'),
    youtubeAuth: feature('youtubeAuth'),
    instagramAuth: feature('instagramAuth'),
    facebookStatus: feature('facebookStatus'),
    kickAuth: feature('kickAuth'),
    appState: () => appState.forHello() ?? null,
    kofi: feature('kofi'),
    triggerTypes: feature('triggerTypes'),
    tiktokStats: audience.supporters.stats,
    twitchStats: audience.twitch,
    kickStats: audience.kick,
    connStatus: statuses.all,
    musicRequests: feature('musicRequests'),
    chatEventsLog: outbound.chatEvents.newest,
    autoModLog: outbound.autoMod.newest,
    recentChat: buffers.recent,
    recentChatAfter: buffers.recentAfter,
    musicEventLog: feature('musicEventLog'),
    notifications: feature('notifications'),
    notificationsUnread: feature('notificationsUnread'),
  };
}
