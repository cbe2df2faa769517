/*
 * Builds what pages may know of the streamer's sign-in, their bot account and the shared bot. Each
 * snapshot reads the store, the last scope verdict and the outbound state when it is called, so it
 * has to be taken again after a change. Keys are reduced to a yes or no.
 */
import type { SharedBot, TwitchBotSignIn, TwitchSignIn } from '#shared/contract/signIns.ts';
import type { Hub } from '../../hub/index.ts';
import { SHARED_BOT_LOGIN } from '../../platforms/botRules/index.ts';
import type { Store } from '../../store/index.ts';
import type { TwitchClients } from './clients.ts';
import type { ScopeGap } from './scopeCheck.ts';

interface Deps {
  store: Pick<Store, 'twitchAuth' | 'twitchBotAuth'>;
  clients: Pick<TwitchClients, 'clientId'>;
  outbound: Pick<Hub['outbound'], 'relay' | 'signIn'>;
  gap: () => ScopeGap;
}

/** The Twitch sign-ins as pages see them: never a key. */
export const createTwitchViews = ({ store, clients, outbound, gap }: Deps) => ({
  safeAuthSnapshot(): TwitchSignIn {
    const { tokens, user, eventsEnabled } = store.twitchAuth;
    // The last verdict can outlast the key it was about, so the fields below that depend on a key
    // are blanked when none is stored.
    const connected = Boolean(tokens?.access_token);
    const { missingScopes, optionalMissingScopes, tokenInvalid } = gap();
    return {
      connected,
      user,
      fromAccount: connected && Boolean(tokens?.fromAccount),
      hasClientId: clients.clientId() !== '',
      eventsEnabled,
      missingScopes: connected ? missingScopes : [],
      optionalMissingScopes: connected ? optionalMissingScopes : [],
      tokenInvalid: connected && tokenInvalid,
      // A key that has run out says more.
      botRejected: connected && !tokenInvalid && outbound.signIn.isRejected(),
    };
  },
  botAuthSnapshot(): TwitchBotSignIn {
    const { tokens, user } = store.twitchBotAuth;
    return { connected: Boolean(tokens?.access_token), user };
  },
  sharedBotSnapshot(): SharedBot {
    // Without a configured relay there is no shared bot to name.
    const configured = outbound.relay.configured();
    return {
      configured,
      user: configured ? { login: SHARED_BOT_LOGIN, display_name: SHARED_BOT_LOGIN } : null,
    };
  },
});
