import type { Config } from '../config.ts';
import type { Store } from '../store/index.ts';

interface Deps {
  store: Pick<Store, 'spotifyAuth' | 'updateSpotifyAuth'>;
  config: Pick<Config, 'RETIRED_SPOTIFY_CLIENT_IDS'>;
}

/** A login made through a Spotify application that is gone can't be renewed: the next one uses the current app. */
export function dropRetiredSpotifyLogin({ store, config }: Deps): boolean {
  if (!config.RETIRED_SPOTIFY_CLIENT_IDS.includes(store.spotifyAuth.clientId)) return false;
  store.updateSpotifyAuth({ clientId: '', tokens: null, user: null });
  return true;
}
