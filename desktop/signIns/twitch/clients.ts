import type { Config } from '../../config.ts';
import type { Store } from '../../store/index.ts';
import type { AskAccount } from '../account.ts';

interface Deps {
  store: Pick<Store, 'twitchAuth'>;
  config: Pick<Config, 'TWITCH_CLIENT_ID'>;
  account: AskAccount;
}

/** Which Twitch application and which key speak for the streamer: Twitch refuses a pair that doesn't match. */
export function createTwitchClients({ store, config, account }: Deps) {
  /** The app's own; the streamer's own bot account signs in with it. */
  const ownClientId = () => config.TWITCH_CLIENT_ID || store.twitchAuth.clientId;

  return {
    ownClientId,
    /** The one that the key in use was made for. */
    clientId() {
      const { tokens } = store.twitchAuth;
      return (tokens?.fromAccount && tokens.clientId) || ownClientId();
    },
    /** Asked anew for every connection: the account renews a borrowed key when it is about to run out. */
    async twitchToken(): Promise<string | null> {
      const { tokens } = store.twitchAuth;
      const signIns = tokens?.fromAccount ? account() : null;
      return signIns ? signIns.tokenFor('twitch') : (tokens?.access_token ?? null);
    },
  };
}
export type TwitchClients = ReturnType<typeof createTwitchClients>;
