/*
 * Connects the Instagram reader while the platform is on and a session id is stored, and otherwise
 * disconnects it and reports why.
 */
import type { Instagram } from '../connectors/instagram/index.ts';
import type { PlatformAdapter } from '../platforms/adapter.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'instagramAuth'>;
  reader: Pick<Instagram, 'connect' | 'disconnect'>;
}

export const createInstagramAdapter = ({ store, reader }: Deps): PlatformAdapter => ({
  id: 'instagram',
  account() {
    const { username } = store.instagramAuth.user ?? {};
    return { handle: username, name: username };
  },
  signedIn: () => Boolean(store.instagramAuth.session?.sessionid),
  apply({ conn, onChat, onStatus }) {
    const { session, user } = store.instagramAuth;
    if (conn.enabled && session?.sessionid) {
      return reader.connect({ session, username: user?.username ?? '' }, { onChat, onStatus });
    }
    reader.disconnect();
    // Reached when switched off or signed out: with a session id it is merely idle, without one
    // the streamer has to sign in.
    onStatus({ platform: 'instagram', state: session?.sessionid ? 'idle' : 'needs_auth' });
  },
});
