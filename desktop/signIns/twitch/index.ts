import { isDeepStrictEqual } from 'node:util';
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Config } from '../../config.ts';
import type { TwitchAuth } from '../../connectors/twitchAuth.ts';
import type { Hub } from '../../hub/index.ts';
import { guard } from '../../lib/guard.ts';
import type { NoteFail } from '../../logs/failNotes.ts';
import type { Store } from '../../store/index.ts';
import type { AskAccount } from '../account.ts';
import { createTwitchClients } from './clients.ts';
import { createEnsureUser } from './ensureUser.ts';
import { readNewSignIn } from './newSignIn.ts';
import { createTwitchReading, type Readers } from './reading.ts';
import { createScopeCheck, type ScopeGap, type Scopes } from './scopeCheck.ts';
import { createTwitchViews } from './views.ts';

interface Deps {
  store: Store;
  hub: Hub;
  config: Pick<Config, 'TWITCH_CLIENT_ID' | 'CHAT_RELAY_URL'>;
  auth: TwitchAuth;
  scopes: Scopes;
  readers: Readers;
  account: AskAccount;
  noteFail: NoteFail;
  t: Translate;
}

/** The streamer's Twitch sign-in and that of their own bot account: what they hold, and what runs with them. */
export function createTwitchSignIn(deps: Deps) {
  const { store, hub, config, auth, scopes, readers, account, noteFail, t } = deps;
  const { broadcast, onStatus } = hub;
  const clients = createTwitchClients({ store, config, account });
  const whose = (token: string, ownClientId = '') => readNewSignIn(token, ownClientId, { auth, t });
  const ensureUser = createEnsureUser({ store, whose });
  const check = createScopeCheck({
    store,
    auth,
    scopes,
    account,
    onLogin: login => void guard('twitch', 'a new name', () => followName(login)),
    onVerdict: followVerdict,
  });
  const reading = createTwitchReading({
    ...readers,
    store,
    hub,
    clients,
    ensureUser,
    check,
    relay: config.CHAT_RELAY_URL,
    noteFail,
  });
  const { applyTwitchEvents } = reading;
  const views = createTwitchViews({ store, clients, outbound: hub.outbound, gap: check.gap });

  const tell = () => broadcast('auth', { twitchAuth: views.safeAuthSnapshot() });
  const tellBot = () => broadcast('twitchBotAuth', { twitchBotAuth: views.botAuthSnapshot() });

  async function followName(login: string) {
    const before = store.twitchAuth.user?.login;
    if (!before || !login || login === before) return;
    await ensureUser(login);
    if (store.twitchAuth.user?.login === before) return;
    console.log(`[twitch] the channel is called ${login} now`);
    tell();
    // The bot waits in a channel by its name.
    await applyTwitchEvents();
  }

  function followVerdict(before: ScopeGap, now: ScopeGap, renewed: boolean) {
    if (!isDeepStrictEqual(before, now)) tell();
    const { tokens, eventsEnabled } = store.twitchAuth;
    if (!eventsEnabled) return;
    if (now.tokenInvalid) {
      if (!before.tokenInvalid) {
        console.warn(
          '[TWITCH] stored token rejected by /oauth2/validate (expired or revoked): re-authorize Twitch',
        );
      }
      readers.events.close();
      onStatus({ platform: 'twitch', state: 'needs_auth', error: 'Twitch login expired' });
    } else if ((before.tokenInvalid || renewed) && tokens) {
      // What was refused with the old key has given up for good.
      applyTwitchEvents().catch(error => noteFail('twitch.events', error));
    }
  }

  /** Whatever ran with the sign-in ends with it. */
  function letGo() {
    reading.stop();
    onStatus({ platform: 'twitch', state: 'idle' });
    hub.tell('streamDoubted', 'twitch');
  }

  return {
    ...clients,
    ...views,
    ...check,
    /** Twitch has refused the key that is stored now: asking with it again is no use. */
    isDead: () =>
      check.gap().deadToken !== null && check.gap().deadToken === store.twitchAuth.tokens?.access_token,
    applyTwitchEvents,
    letGo,
    stop: reading.end,

    /** Takes the key that Twitch's page handed to the browser. */
    async completeAuth(token: string) {
      store.updateTwitchAuth(await whose(token, clients.ownClientId()));
      tell();
      await applyTwitchEvents();
      hub.tell('streamDoubted', 'twitch');
      return store.twitchAuth.user;
    },
    async signOut() {
      const { tokens } = store.twitchAuth;
      const clientId = clients.clientId();
      const signIns = tokens?.fromAccount ? account() : null;
      if (signIns) await signIns.disconnect('twitch');
      else if (tokens?.fromAccount) {
        store.updateTwitchAuth({ tokens: null, user: null, ownBackup: null, accountOff: true });
      } else store.updateTwitchAuth({ tokens: null, user: null });
      // Whoever has signed in anew while the account answered stays signed in.
      if (!store.twitchAuth.tokens) letGo();
      // Last: Twitch may take its time, and a new sign-in must not be lost to it.
      if (tokens && !tokens.fromAccount) await auth.revoke(clientId, tokens.access_token);
    },

    /** The streamer's own bot account posts where the shared bot can't. */
    async completeBotAuth(token: string) {
      const { tokens, user } = await whose(token);
      store.updateTwitchBotAuth({ tokens, user });
      tellBot();
      return user;
    },
    async signOutBot() {
      const { tokens } = store.twitchBotAuth;
      store.updateTwitchBotAuth({ tokens: null, user: null });
      tellBot();
      if (tokens) await auth.revoke(clients.ownClientId(), tokens.access_token);
    },
  };
}
export type TwitchSignIns = ReturnType<typeof createTwitchSignIn>;
