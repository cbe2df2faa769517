import type { Broadcast } from '#shared/contract/index.ts';
import type { LiveState } from '#shared/live.ts';
import { platformIds } from '#shared/platforms/list.ts';
import { coalesce } from '../lib/coalesce.ts';
import { createLiveness } from '../platforms/index.ts';
import type { Store } from '../store/index.ts';
import type { Audience } from './audience/index.ts';
import type { Emit } from './engineEvents.ts';
import type { Tell } from './joining.ts';
import type { StreamSession } from './streamSession.ts';

/** Viewer counts change all the time, and no overlay needs each one. */
const FRAME_MS = 1000;

interface Deps {
  store: Pick<Store, 'settings'>;
  tell: Tell;
  session: Pick<StreamSession, 'note'>;
  audience: Pick<Audience, 'twitch' | 'kick'>;
  isConnected: (platform: string) => boolean;
  broadcast: Broadcast;
  emit: Emit;
}

export function createLiveState(deps: Deps) {
  const { store, tell, session, audience, isConnected, broadcast, emit } = deps;
  const frame = coalesce(() => broadcast('liveState', { liveState: payload() }), FRAME_MS);

  const announce = (type: string, words: string) => (platform: string) => {
    console.log('[live]', platform, words);
    emit({ type, platform });
  };
  const announceOffline = announce('platform_offline', 'went offline');
  const liveness = createLiveness({
    onLive: announce('platform_live', 'went live'),
    onOffline(platform) {
      announceOffline(platform);
      // TikTok stops counting when its live ends, and never says 0.
      feedViewerGoal(platform, 0);
    },
    onSession: edge => session.note('platforms', edge),
    onChange: frame.request,
  });

  /** The streamer may leave a platform out of the viewer total. */
  const counted = (): Record<string, boolean | undefined> => store.settings.sendaro?.viewerTotal ?? {};

  const payload = (): LiveState => ({
    ...liveness.snapshot(),
    viewers: liveness.totalViewers(counted()),
  });

  function feedViewerGoal(platform: string, count: number) {
    tell('viewersChanged', platform, counted()[platform] === false ? 0 : count);
  }

  return {
    set: liveness.set,
    /** What a platform itself says of its stream: for the live panels, the viewers goal and the analytics. */
    setStream(platform: string, stream: { live: boolean; viewerCount: number; startedAt?: number }) {
      const { live, viewerCount } = stream;
      const viewers = live ? viewerCount : 0;
      liveness.set(platform, { ...stream, viewerCount: viewers, source: 'stream' });
      feedViewerGoal(platform, viewers);
      if (live) tell('viewersCounted', platform, viewers);
    },
    forget: liveness.forget,
    payload,
    /**
     * The simple answer for conditions and analytics. Unlike the tracker, it takes a connected YouTube chat for a
     * live channel.
     */
    platformLiveStates: (): Record<string, boolean> =>
      Object.fromEntries(
        platformIds({ kind: 'streaming' }).map(id => [
          id,
          id === 'twitch' || id === 'kick' ? audience[id]().live : isConnected(id),
        ]),
      ),
    feedViewerGoal,
    stop() {
      frame.cancel();
      liveness.dispose();
    },
  };
}
export type LiveStateKeeper = ReturnType<typeof createLiveState>;
