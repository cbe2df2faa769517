import type { Broadcast } from '#shared/contract/index.ts';
import type { SpotifySignIn } from '#shared/contract/signIns.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import type { SpotifyAuth } from '../../connectors/spotify/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { Notifications } from '../../notices/notifications.ts';
import { type ClientDeps, createSpotifyClient } from './client.ts';
import { createEndingNotice } from './ending.ts';
import { APP_GONE, createSpotifyTokens, NOTICE } from './tokens.ts';

interface Deps extends ClientDeps {
  auth: SpotifyAuth;
  broadcast: Broadcast;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  /** No song can be requested before then; 0 while all is well. */
  waitsUntil: () => number;
  /** Spotify doesn't tell what plays before then. */
  playerWaitsUntil: () => number;
  /** Somebody has signed in or out: the player is followed, or no longer. */
  onChange: () => void;
  t: Translate;
  tp: TranslateCount;
}

/** The streamer's Spotify sign-in: made, renewed, shown and ended. */
export function createSpotifySignIn(deps: Deps) {
  const { store, config, auth, broadcast, notifications, onChange, t } = deps;
  const client = createSpotifyClient({ store, config });
  const checkEnding = createEndingNotice(deps);
  /** In English: it is shown in the language of that moment. */
  let problem = '';

  const view = (): SpotifySignIn => ({
    hasClientId: client.clientId() !== '',
    clientId: client.clientId(),
    clientIdOverride: client.isOwn(),
    hasBuiltInApp: client.hasBuiltInApp,
    user: store.spotifyAuth.user,
    connected: Boolean(store.spotifyAuth.tokens?.access_token),
    problem: problem && t(problem),
    waitsUntil: deps.waitsUntil(),
    playerWaitsUntil: deps.playerWaitsUntil(),
  });
  const tell = () => broadcast('spotifyAuth', { spotifyAuth: view() });

  function setProblem(next: string) {
    if (next === problem) return;
    problem = next;
    tell();
  }

  function change(record: Parameters<typeof store.updateSpotifyAuth>[0]) {
    store.updateSpotifyAuth(record);
    problem = '';
    notifications.resolveByKey(NOTICE);
    checkEnding();
    tell();
    onChange();
  }

  /** An app that may no longer serve this account, as after its owner's Premium has ended, is refused everything. */
  async function lookAtAccount(key: string) {
    await auth.getMe(key).catch(error => setProblem(messageOf(error)));
  }
  const getAccessToken = createSpotifyTokens({
    store,
    auth,
    client,
    notifications,
    setProblem,
    onRenewed(key) {
      checkEnding();
      void lookAtAccount(key);
    },
    onEnded: onChange,
    t,
  });

  return {
    view,
    tell,
    async start() {
      client.dropRetiredLogin();
      checkEnding();
      const key = await getAccessToken().catch(() => null);
      if (key) await lookAtAccount(key);
    },
    getAccessToken,

    /** False when Spotify no longer knows the app: its consent page couldn't work. */
    async canSignIn() {
      const exists = await auth.clientExists(client.clientId());
      if (!exists) setProblem(APP_GONE);
      return exists;
    },
    authorizeUrl: (state: string, challenge: string) =>
      auth.buildAuthorizeUrl(client.clientId(), state, challenge),

    /** With the code that Spotify handed to the browser. */
    async complete(code: string, verifier: string) {
      const clientId = client.clientId();
      const tokens = await auth.exchangeCode(clientId, code, verifier);
      const user = await auth.getMe(tokens.access_token).catch(error => {
        // It would refuse every request: the app's owner must have Premium, and have entered this account.
        setProblem(messageOf(error));
        throw error;
      });
      const now = Date.now();
      change({ clientId, tokens: { ...tokens, obtained_at: now }, signedInAt: now, ...(user && { user }) });
      return store.spotifyAuth.user;
    },
    signOut: () => change({ tokens: null, user: null }),
    /** Another app can't renew what this one signed in. */
    changeClient: (clientId: string) => change({ clientId, tokens: null, user: null }),
  };
}
export type SpotifySignIns = ReturnType<typeof createSpotifySignIn>;
