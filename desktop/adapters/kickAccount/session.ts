import type { Broadcast } from '#shared/contract/index.ts';
import type { KickSignIn } from '#shared/contract/signIns.ts';
import type { KickAuth, KickScope } from '../../connectors/kickAuth/index.ts';
import { type AskAccount, stillHolds, watchTokens } from '../../signIns/index.ts';
import type { Store } from '../../store/index.ts';

/** A key about to run out could do so on its way to Kick. */
const RENEW_BEFORE_MS = 60_000;
/** Without this rest, a sign-in that Kick refuses would be asked about hundreds of times in a stream. */
const RETRY_MS = 5 * 60_000;
/** A network that was away for a moment must not silence the bot for so long. */
const RETRY_SOON_MS = 10_000;

type Saved = Store['kickAuth'];
type Grant = Omit<Awaited<ReturnType<KickAuth['exchangeCode']>>, 'scope'>;

interface Deps {
  store: Pick<Store, 'kickAuth' | 'updateKickAuth'>;
  kick: Pick<KickAuth, 'refreshAccessToken' | 'getMe'>;
  account: AskAccount;
  broadcast: Broadcast;
  /** Of the service's relay; empty when there is none. */
  relay: string;
  /** Where the streamer entered none. */
  builtInClientId: string;
  now?: () => number;
}

/** The streamer's Kick sign-in: whose it is, what it allows, and a key that works. */
export function createKickSession({
  store,
  kick,
  account,
  broadcast,
  relay,
  builtInClientId,
  now = Date.now,
}: Deps) {
  let renewing: Promise<void> | null = null;
  let failure: { refreshToken: string; at: number; refused: boolean } | null = null;

  const client = () => ({
    id: (store.kickAuth.clientId || builtInClientId).trim(),
    secret: store.kickAuth.clientSecret.trim(),
  });
  const connected = () => Boolean(store.kickAuth.tokens?.access_token);
  const borrowed = () => Boolean(store.kickAuth.tokens?.fromAccount);
  const hasScope = (scope: KickScope) => store.kickAuth.scope.split(' ').includes(scope);
  /** All that named follows need besides the sign-in. */
  const configured = () => Boolean(client().id && client().secret && relay);
  const hasFailed = () => failure !== null && failure.refreshToken === store.kickAuth.tokens?.refresh_token;
  /** Only a new sign-in helps. */
  const isExpired = () => connected() && !borrowed() && hasFailed() && failure!.refused;
  const followsAreNamed = () => connected() && Boolean(store.kickAuth.subscriptionId) && !isExpired();
  const isResting = () =>
    hasFailed() && Math.abs(now() - failure!.at) < (failure!.refused ? RETRY_MS : RETRY_SOON_MS);

  const view = (): KickSignIn => ({
    configured: configured(),
    hasClientId: client().id !== '',
    hasSecret: client().secret !== '',
    connected: connected(),
    fromAccount: connected() && borrowed(),
    user: store.kickAuth.user,
    followEventsActive: followsAreNamed(),
    canEditStreamInfo: connected() && hasScope('channel:write'),
    authExpired: isExpired(),
  });
  const announce = () => broadcast('kickAuth', { kickAuth: view() });

  /** Unless the streamer signs in or out meanwhile: theirs then counts. */
  async function renew(refreshToken: string) {
    const isSame = watchTokens(() => store.kickAuth);
    const { id, secret } = client();
    try {
      const granted = await kick.refreshAccessToken(id, secret, refreshToken);
      if (isSame()) keep({ ...granted, refresh_token: granted.refresh_token || refreshToken });
    } catch (error) {
      if (isSame()) noteFailure(refreshToken, (error as Error).message);
    }
    announce();
  }

  function keep({ access_token, refresh_token, expires_in }: Grant, more: Partial<Saved> = {}) {
    failure = null;
    const tokens = { access_token, refresh_token, expires_in, obtained_at: now() };
    store.updateKickAuth({ tokens, ...more });
  }

  function noteFailure(refreshToken: string, why: string) {
    const refused = /invalid|expired|revoked/i.test(why);
    failure = { refreshToken, at: now(), refused };
    const next = refused ? ' (log in to Kick again in Platforms); next try in 5 min' : '';
    console.warn(`[kick/auth] renewing the sign-in failed${next}:`, why);
  }

  /** A key that Kick takes right now, or none. */
  async function token(): Promise<string | null> {
    const { tokens } = store.kickAuth;
    if (!tokens?.access_token) return null;
    if (tokens.fromAccount) {
      const signIns = account();
      return signIns ? signIns.tokenFor('kick') : tokens.access_token;
    }
    if (stillHolds(tokens, RENEW_BEFORE_MS, now())) return tokens.access_token;
    if (!tokens.refresh_token || isResting()) return null;
    renewing ??= renew(tokens.refresh_token).finally(() => {
      renewing = null;
    });
    await renewing;
    return isResting() ? null : (store.kickAuth.tokens?.access_token ?? null);
  }

  return {
    client,
    connected,
    borrowed,
    configured,
    hasScope,
    isExpired,
    followsAreNamed,
    view,
    announce,
    keep,
    token,

    /** The id of the signed-in channel. Where the sign-in couldn't look it up, it is looked up now. */
    async broadcaster(): Promise<string> {
      if (store.kickAuth.user) return store.kickAuth.user.userId;
      const key = await token();
      if (!key) return '';
      const isSame = watchTokens(() => store.kickAuth);
      const user = await kick.getMe(key).catch(() => null);
      if (!user || !isSame()) return '';
      store.updateKickAuth({ user });
      announce();
      return user.userId;
    },
  };
}
export type KickSession = ReturnType<typeof createKickSession>;
