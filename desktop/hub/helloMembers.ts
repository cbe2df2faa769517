import type { HelloConfig, HelloFeatures } from '#shared/contract/hub.ts';
import type { BuildInfo } from '../buildInfo.ts';
import type { Platforms } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import type { Audience } from './audience/index.ts';
import type { ChatBuffers } from './chatBuffers.ts';
import type { ConnectionStatuses } from './connectionStatus.ts';
import type { Outbound } from './outbound/index.ts';
import type { StreamKeeper } from './stream/index.ts';
import type { StreamTotalsKeeper } from './streamTotals.ts';

type OwnMembers = {
  [Member in Exclude<keyof HelloConfig, 'settings' | keyof HelloFeatures>]: () => HelloConfig[Member];
} & {
  /** JSON that the store keeps ready: encoding very large ones for every page would hold up the chat. */
  settings: () => Buffer[];
};

interface Deps {
  build: Pick<BuildInfo, 'appInfo'>;
  store: Pick<Store, 'settingsJson' | 'safeConnections'>;
  platforms: Platforms;
  live: StreamKeeper;
  audience: Audience;
  statuses: ConnectionStatuses;
  outbound: Outbound;
  buffers: ChatBuffers;
  totals: Pick<StreamTotalsKeeper, 'now'>;
}

/** What the hub itself tells in the first frame. All members are read when a page connects. */
export const createHelloMembers = (deps: Deps): OwnMembers => {
  const { build, store, platforms, live, audience, statuses, outbound, buffers, totals } = deps;
  return {
    app: build.appInfo,
    platforms: platforms.snapshot,
    liveState: live.payload,
    connections: store.safeConnections,
    settings: store.settingsJson,
    tiktokStats: audience.supporters.stats,
    twitchStats: audience.twitch,
    kickStats: audience.kick,
    connStatus: statuses.all,
    chatEventsLog: outbound.chatEvents.newest,
    autoModLog: outbound.autoMod.newest,
    recentChat: buffers.recent,
    recentChatAfter: buffers.recentAfter,
    streamTotals: totals.now,
  };
};
