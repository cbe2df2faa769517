/*
 * Holds one live connection to OBS that follows the saved settings, and passes on what OBS
 * reports. `apply` sums the settings up as a key and does nothing while that stays the same;
 * otherwise it disconnects first and then connects with the new values. Status changes go to pages
 * and to the feature itself, and two moments, connected and stream ended, are told to the rest of
 * the hub.
 */
import type { Broadcast } from '#shared/contract/index.ts';
import type { ObsLinkStatus } from '#shared/contract/obs.ts';
import type { Store } from '../store/index.ts';
import type { HubFeatures } from './features.ts';
import type { Tell } from './joining.ts';
import type { Quietly } from './quietly.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  features: Partial<HubFeatures>;
  tell: Tell;
  broadcast: Broadcast;
  quietly: Quietly;
}

const OFF: ObsLinkStatus = { state: 'idle', error: null, kind: null };

/** Keeps the link to OBS in step with its settings. */
export function createObsLink({ store, features, tell, broadcast, quietly }: Deps) {
  let status: ObsLinkStatus = OFF;
  let applied = '';

  function note(next: ObsLinkStatus) {
    // The time is stamped here, so `status()` before the first note has no `updatedAt`.
    status = { ...next, updatedAt: Date.now() };
    broadcast('obsStatus', { status });
    quietly('obs-stream.status', () => features.obs?.onObsStatus(status));
  }

  function onEvent(type: string, data: Record<string, unknown>) {
    quietly('obs-stream.event', () => features.obs?.onObsEvent(type, data));
    if (type === 'StreamStateChanged' && data.outputState === 'OBS_WEBSOCKET_OUTPUT_STOPPED') {
      tell('obsStreamEnded');
    }
  }

  return {
    status: () => status,
    /** After every settings save: only changed OBS settings reconnect. */
    apply() {
      if (!features.obs) return;
      const { enabled, host, port, password } = store.settings.actions?.obs ?? {};
      // Host, port and password count even while disabled: editing them then disconnects and notes
      // `OFF` once more.
      const wanted = [enabled ? '1' : '0', host, port, password].join('|');
      if (wanted === applied) return;
      // Set before connecting: another save during the attempt starts no second one.
      applied = wanted;
      features.obs.disconnect();
      if (!enabled) return note(OFF);
      features.obs.connect({
        host,
        port,
        password,
        onStatus(next) {
          note(next);
          if (next.state === 'connected') tell('obsConnected');
        },
        onEvent,
      });
    },
    /** The next `apply` connects anew, changed or not. */
    forget() {
      applied = '';
    },
  };
}
