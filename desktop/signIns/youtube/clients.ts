import type { Config } from '../../config.ts';
import type { Store } from '../../store/index.ts';

export interface ClientDeps {
  store: Pick<Store, 'youtubeAuth'>;
  config: Pick<
    Config,
    'YOUTUBE_CLIENT_ID' | 'YOUTUBE_CLIENT_SECRET' | 'YOUTUBE_SHARED_SIGN_IN' | 'RETIRED_YOUTUBE_CLIENT_IDS'
  >;
}

/** Which Google client a sign-in uses: the streamer's own project wins over those that the app is built with. */
export function createYoutubeClients({ store, config }: ClientDeps) {
  const { YOUTUBE_CLIENT_ID: builtIn, YOUTUBE_CLIENT_SECRET, RETIRED_YOUTUBE_CLIENT_IDS } = config;
  /** Off: every streamer needs a project of their own. */
  const sharedOn = config.YOUTUBE_SHARED_SIGN_IN !== false;
  const saved = () => store.youtubeAuth.clientId;
  const isRetired = () => saved() !== '' && RETIRED_YOUTUBE_CLIENT_IDS.includes(saved());
  const own = () => saved() !== '' && saved() !== builtIn && !isRetired();

  /** The client on which the stored sign-in is renewed, also one that is retired. */
  const clientId = () => (sharedOn ? saved() || builtIn : own() ? saved() : '');

  return {
    sharedOn,
    own,
    clientId,
    /** The client of the next sign-in, which leaves a retired one behind. */
    connectClientId: () => (sharedOn && isRetired() ? builtIn : clientId()),
    /** Google wants it at every exchange and renewal. */
    clientSecret(client = saved() || builtIn): string {
      const kept = client === saved() ? store.youtubeAuth.clientSecret : '';
      return (client === builtIn && YOUTUBE_CLIENT_SECRET) || kept;
    },
    /** Made here with a built-in client, while those are switched off. */
    isSharedLogin() {
      const { tokens } = store.youtubeAuth;
      return !sharedOn && !own() && Boolean(tokens?.access_token) && !tokens?.fromAccount;
    },
  };
}
export type YoutubeClients = ReturnType<typeof createYoutubeClients>;
