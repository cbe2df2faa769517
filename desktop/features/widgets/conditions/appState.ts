import type { AppState } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { Conditions } from './index.ts';

const PERIOD_MS = 3000;

interface Deps {
  conditions: Conditions;
  broadcast: Broadcast;
  /** What is judged, as it is now. */
  judged: () => Parameters<Conditions['evaluateAll']>[0];
  /** What the texts may name. */
  named: () => Promise<Parameters<Conditions['deriveAppVars']>[0]>;
}

/**
 * Flags and values that overlay texts depend on. Judged here, so that no overlay needs to know how; a page that
 * misses a flag hides the text.
 */
export function createAppState({ conditions, broadcast, judged, named }: Deps) {
  let state: AppState = { flags: {}, vars: {} };
  let sent = '';
  let timer: NodeJS.Timeout | undefined;

  async function refresh({ forceBroadcast = false } = {}) {
    try {
      state = {
        flags: await conditions.evaluateAll(judged()),
        vars: conditions.deriveAppVars(await named()),
      };
    } catch {
      // What pages were told last stands until the next look, three seconds from now.
      return;
    }
    const next = JSON.stringify(state);
    if (next !== sent || forceBroadcast) broadcast('appState', state);
    sent = next;
  }

  return {
    refresh: () => refresh(),
    forHello: () => ({ ...state, manifest: conditions.manifest }),
    start() {
      void refresh({ forceBroadcast: true });
      timer ??= setInterval(refresh, PERIOD_MS);
    },
    stop() {
      clearInterval(timer);
      timer = undefined;
    },
  };
}
