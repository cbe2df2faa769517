import type { Config } from '../../config.ts';
import type { Store } from '../../store/index.ts';

export interface ClientDeps {
  store: Pick<Store, 'spotifyAuth' | 'updateSpotifyAuth'>;
  config: Pick<Config, 'SPOTIFY_CLIENT_ID' | 'RETIRED_SPOTIFY_CLIENT_IDS'>;
}

/** Which Spotify app a sign-in uses. A finished one keeps its own: no other can renew it. */
export function createSpotifyClient({ store, config }: ClientDeps) {
  const { SPOTIFY_CLIENT_ID: builtIn, RETIRED_SPOTIFY_CLIENT_IDS: retired } = config;
  const saved = () => store.spotifyAuth.clientId;

  return {
    clientId: () => saved() || builtIn,
    hasBuiltInApp: builtIn !== '',
    /** An app that the streamer made. */
    isOwn: () => saved() !== '' && saved() !== builtIn && !retired.includes(saved()),
    /** A login made through an app that is gone can't be renewed: the next one uses the current app. */
    dropRetiredLogin() {
      if (!retired.includes(saved())) return;
      store.updateSpotifyAuth({ clientId: '', tokens: null, user: null });
    },
  };
}
export type SpotifyClient = ReturnType<typeof createSpotifyClient>;
