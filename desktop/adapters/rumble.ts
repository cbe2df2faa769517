/*
 * Opens the Rumble feed or closes it, as the connection's switch and the stored API address say.
 */
import type { Rumble, RumbleStats } from '../connectors/rumble/index.ts';
import type { PlatformAdapter } from '../platforms/adapter.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'rumble'>;
  rumble: Pick<Rumble, 'connect' | 'disconnect'>;
  onStats: (stats: RumbleStats) => void;
}

export const createRumbleAdapter = ({ store, rumble, onStats }: Deps): PlatformAdapter => ({
  id: 'rumble',
  signedIn: () => Boolean(store.rumble.apiUrl),
  tellsStream: true,
  apply({ conn, ...callbacks }) {
    const { apiUrl } = store.rumble;
    // Both are needed: a connection that is switched on without an address is closed and reported
    // idle.
    if (conn.enabled && apiUrl) return rumble.connect(apiUrl, { ...callbacks, onStats });
    rumble.disconnect();
    callbacks.onStatus({ platform: 'rumble', state: 'idle' });
  },
});
