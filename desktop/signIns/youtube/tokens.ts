/*
 * Decides which YouTube access key a caller gets: the stored one while it holds, a renewed one, or
 * null when there is none or the renewal failed. The tokens are read from the store at each call.
 * The renewal in progress and the last rejected login are kept in memory beside them, both tied to
 * a refresh token, so that a new sign-in is held back by neither. A successful renewal is written
 * to the store and resolves the notice that a rejection raised.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { isLoginRejected, type YoutubeAuth } from '../../connectors/youtubeAuth/index.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';
import type { AskAccount } from '../account.ts';
import { watchTokens } from '../lateAnswer.ts';
import { stillHolds } from '../stillHolds.ts';
import type { YoutubeClients } from './clients.ts';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/** A login that Google rejected is not asked about again for so long. */
export const REFRESH_RETRY_MS = 5 * MINUTE;
/**
 * Adding and resolving must use the same key, or the notice would outlast the problem it tells of.
 */
const NOTICE = 'auth_fail:youtube';

interface Deps {
  store: Pick<Store, 'youtubeAuth' | 'updateYoutubeAuth'>;
  auth: Pick<YoutubeAuth, 'refreshAccessToken'>;
  clients: Pick<YoutubeClients, 'clientId' | 'clientSecret'>;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  account: AskAccount;
  t: Translate;
}

/** Hands out a working YouTube key, renewed a minute before it runs out and for all who ask at once. */
export function createYoutubeTokens({ store, auth, clients, notifications, account, t }: Deps) {
  let renewing: { refreshToken: string; key: Promise<string | null> } | null = null;
  let rejected = { refreshToken: '', at: 0 };
  const stored = () => store.youtubeAuth.tokens;

  function forgetRejection() {
    rejected = { refreshToken: '', at: 0 };
    notifications.resolveByKey(NOTICE);
  }

  function noteRejection(refreshToken: string) {
    rejected = { refreshToken, at: Date.now() };
    notifications.add({
      ...SIGN_IN_NOTICE,
      title: t('YouTube login expired'),
      body: t(
        "Sendaro still reads your YouTube chat, but can't post, moderate or change stream info until you log in again. Open Platforms → YouTube and press Reconnect.",
      ),
      link: { connections: 'youtube' },
      dedupKey: NOTICE,
      cooldownMs: 6 * HOUR,
    });
  }

  async function renew(refreshToken: string): Promise<string | null> {
    // Set up before the request: the streamer may sign out while it runs, and an answer for the
    // earlier login must then neither be stored nor raise a notice.
    const isCurrent = watchTokens(() => store.youtubeAuth);
    try {
      const fresh = await auth.refreshAccessToken(clients.clientId(), clients.clientSecret(), refreshToken);
      if (!isCurrent()) return null;
      // Google may leave the refresh token out of its answer. The one just sent then stays, as no
      // later renewal would be possible without it.
      store.updateYoutubeAuth({
        tokens: {
          access_token: fresh.access_token,
          refresh_token: fresh.refresh_token ?? refreshToken,
          expires_in: fresh.expires_in,
          scope: fresh.scope ?? stored()?.scope ?? '',
          token_type: fresh.token_type ?? 'Bearer',
          obtained_at: Date.now(),
        },
      });
      forgetRejection();
      return fresh.access_token;
    } catch (error) {
      console.warn('[YOUTUBE] refresh failed:', (error as Error).message);
      // Other failures, such as a lost network, leave no mark, so the next call may try again at
      // once.
      if (isLoginRejected(error) && isCurrent()) noteRejection(refreshToken);
      return null;
    }
  }

  return {
    /** Null when there is none that could work. Forced after YouTube refused the last one. */
    async getAccessToken({ forceRefresh = false } = {}): Promise<string | null> {
      const tokens = stored();
      if (!tokens?.access_token) return null;
      const { access_token, refresh_token, expires_in, obtained_at, fromAccount } = tokens;
      // A new sign-in has taken the dead one's place: its own first renewal is an hour away.
      if (rejected.refreshToken && refresh_token !== rejected.refreshToken) forgetRejection();
      // The account renews such a login, so nothing below applies to it. The stored key serves
      // when there is no account to ask.
      if (fromAccount) return account()?.tokenFor('youtube', forceRefresh) ?? access_token;

      // A key of 3600 seconds is still handed out at an age of 3539 and renewed at 3541. A missing
      // or zero lifetime counts as an hour.
      const isFresh = stillHolds({ obtained_at, expires_in: expires_in || 3600 }, MINUTE);
      if (!forceRefresh && isFresh) return access_token;
      // Forced calls join in too, since the key on its way is newer than the one refused. Another
      // refresh token means another login, which must not get this key.
      if (renewing && renewing.refreshToken === refresh_token) return renewing.key;
      // With nothing to renew it with, the old key goes out even if it is past its time. The same
      // goes for a missing client below.
      if (!refresh_token) return access_token;
      // This holds for forced calls too. After exactly 300,000 ms the wait is over and Google is
      // asked again.
      if (refresh_token === rejected.refreshToken && Date.now() - rejected.at < REFRESH_RETRY_MS) return null;
      if (!clients.clientId()) return access_token;

      // The callback of finally runs later than the assignment below. It compares keys because a
      // new sign-in may have started its own renewal meanwhile, which must stay in place.
      const key = renew(refresh_token).finally(() => {
        if (renewing?.key === key) renewing = null;
      });
      renewing = { refreshToken: refresh_token, key };
      return key;
    },
    /** Google turned the stored login down for good. */
    authExpired() {
      // Stays true after the five minutes are over, until a renewal succeeds or another refresh
      // token is stored.
      const tokens = stored();
      return Boolean(tokens?.access_token) && tokens?.refresh_token === rejected.refreshToken;
    },
  };
}
