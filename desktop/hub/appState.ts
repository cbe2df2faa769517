import type { AppState } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { HubFeatures } from './features.ts';

const PERIOD_MS = 3000;

interface Deps {
  features: Partial<HubFeatures>;
  broadcast: Broadcast;
  liveStates: () => Record<string, boolean>;
  /** By platform, and the link to OBS as "obs". */
  connStatus: () => Record<string, { state: string }>;
  twitchStats: () => object;
}

/**
 * Flags and values that overlay texts depend on. Judged here, so that no overlay needs to know how; a page that
 * misses a flag hides the text.
 */
export function createAppState({ features, broadcast, liveStates, connStatus, twitchStats }: Deps) {
  let state: AppState = { flags: {}, vars: {} };
  let sent = '';
  let timer: NodeJS.Timeout | undefined;

  async function refresh({ forceBroadcast = false } = {}) {
    const { conditions, music } = features;
    if (!conditions) return;
    try {
      const flags = await conditions.evaluateAll({ liveStates: liveStates(), connStatus: connStatus() });
      const vars = conditions.deriveAppVars({
        twitchStats: twitchStats(),
        nowPlaying: music?.nowPlaying() ?? null,
      }) as AppState['vars'];
      state = { flags, vars };
    } catch {
      // What pages were told last stands until the next look, three seconds from now.
      return;
    }
    const next = JSON.stringify(state);
    if (next !== sent || forceBroadcast) broadcast('appState', state);
    sent = next;
  }

  return {
    refresh,
    /** For the first frame of a page; null without the conditions. */
    forHello: () => features.conditions && { ...state, manifest: features.conditions.manifest },
    start() {
      refresh({ forceBroadcast: true });
      timer ??= setInterval(refresh, PERIOD_MS);
    },
    stop() {
      clearInterval(timer);
      timer = undefined;
    },
  };
}
