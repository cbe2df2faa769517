/*
 * Keeps the Spotify key usable: a call reads the stored tokens, returns a key that still holds, or
 * joins or starts a renewal. The result goes to the store first and then to the callbacks for the
 * shown problem and for what follows a renewal or an end. A failed renewal raises a notice and is
 * thrown on to those waiting, unless the stored sign-in changed meanwhile.
 */
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { type SpotifyAuth, SpotifySignInRefusal } from '../../connectors/spotify/index.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';
import { watchTokens } from '../lateAnswer.ts';
import { stillHolds } from '../stillHolds.ts';
import type { SpotifyClient } from './client.ts';

export const APP_GONE = msg(
  "Spotify doesn't recognise the app Sendaro signs in with, so song requests and Now Playing are off. Updating Sendaro fixes it.",
);
const SIGNED_OUT = msg(
  'Spotify signed Sendaro out, so song requests and Now Playing are off. Connect Spotify again.',
);
const UNREACHABLE = msg(
  "Sendaro couldn't reach Spotify. If song requests stop, open Music → Setup and connect Spotify again.",
);
/** Spotify's word for a sign-in that is over, and what to tell the streamer. */
const GONE = new Map([
  ['invalid_client', APP_GONE],
  ['invalid_grant', SIGNED_OUT],
]);

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
export const NOTICE = 'auth_fail:spotify';

interface Deps {
  store: Pick<Store, 'spotifyAuth' | 'updateSpotifyAuth'>;
  auth: Pick<SpotifyAuth, 'refreshAccessToken'>;
  client: Pick<SpotifyClient, 'clientId'>;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  /** Of the sign-in: why it doesn't work, empty while it does. */
  setProblem: (problem: string) => void;
  onRenewed: (key: string) => void;
  /** Spotify ended the sign-in for good. */
  onEnded: () => void;
  t: Translate;
}

/** Hands out a working key, renewed a minute before it runs out and once for all who ask. */
export function createSpotifyTokens(deps: Deps) {
  const { store, auth, client, notifications, setProblem, onRenewed, onEnded, t } = deps;
  // Holds the refresh token that the running renewal began with. Callers with the same token share
  // its promise; after a new sign-in the token differs, so a separate renewal starts.
  let renewing: { refreshToken: string; key: Promise<string | null> } | null = null;
  const stored = () => store.spotifyAuth.tokens;

  function noteFailure(error: unknown) {
    // Only a refusal whose code is in GONE ends the sign-in. Other errors, such as a lost network,
    // leave the tokens in place for a later try.
    const gone = error instanceof SpotifySignInRefusal ? GONE.get(error.code) : undefined;
    if (gone) {
      // Cleared before the callbacks run, so that whatever they read from the store already shows
      // nobody signed in.
      store.updateSpotifyAuth({ tokens: null, user: null });
      setProblem(gone);
      onEnded();
    }
    notifications.add({
      ...SIGN_IN_NOTICE,
      title: t('Spotify stopped working'),
      body: gone ? t('{reason} Open Music → Setup.', { reason: t(gone) }) : t(UNREACHABLE),
      link: { tab: 'musicSetup' },
      dedupKey: NOTICE,
      cooldownMs: 6 * HOUR,
    });
  }

  async function renew(refreshToken: string): Promise<string | null> {
    const isCurrent = watchTokens(() => store.spotifyAuth);
    try {
      const fresh = await auth.refreshAccessToken(client.clientId(), refreshToken);
      // The sign-in changed during the request, so the fresh key is dropped and the caller gets
      // what is stored now, or null after a sign-out.
      if (!isCurrent()) return stored()?.access_token ?? null;
      // The old refresh token is spread first: it stays when the answer has no such field and is
      // replaced when it has one.
      store.updateSpotifyAuth({
        tokens: { refresh_token: refreshToken, ...fresh, obtained_at: Date.now() },
      });
      notifications.resolveByKey(NOTICE);
      setProblem('');
      onRenewed(fresh.access_token);
      return fresh.access_token;
    } catch (error) {
      if (!isCurrent()) return stored()?.access_token ?? null;
      noteFailure(error);
      throw error;
    }
  }

  /** Null when nobody is signed in. Fails with the reason when it can't be renewed. */
  return async function getAccessToken(): Promise<string | null> {
    const tokens = stored();
    if (!tokens?.access_token) return null;
    const { access_token, refresh_token, expires_in = 3600, obtained_at } = tokens;
    // With 3600 seconds, a key is handed out up to an age of 3,540,000 ms, which is 59 minutes.
    if (stillHolds({ obtained_at, expires_in }, MINUTE)) return access_token;
    if (!refresh_token) return null;
    if (renewing?.refreshToken === refresh_token) return renewing.key;
    const key = renew(refresh_token).finally(() => {
      // A renewal for a newer sign-in may have taken this place, and an older one that finishes
      // late must not clear it.
      if (renewing?.key === key) renewing = null;
    });
    renewing = { refreshToken: refresh_token, key };
    return key;
  };
}
