/*
 * Builds the address of Google's consent page and trades what comes back from it for tokens. The
 * challenge goes out in that address, and the matching verifier has to come with the code
 * afterwards. The exchange and the renewal share one request, which ends in tokens or in a
 * GoogleRefusal. Nothing is remembered between calls: the caller keeps the state, the verifier and
 * the tokens.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { AskOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { GoogleRefusal } from './refusal.ts';

/** Registered with Google: it stays the same whatever port this copy uses. */
const REDIRECT_URI = 'http://127.0.0.1:14563/youtube-callback';
export const YOUTUBE_SCOPE = 'https://www.googleapis.com/auth/youtube.force-ssl';
const SCOPES = [YOUTUBE_SCOPE, 'openid', 'email', 'profile'];

interface TokenAnswer {
  access_token: string;
  /** Only sometimes there after a renewal. */
  refresh_token?: string;
  /** Seconds. */
  expires_in?: number;
  /** Separated by blanks. */
  scope?: string;
  token_type?: string;
}

interface Deps {
  addresses: Pick<ServiceAddresses, 'googleConsent' | 'googleToken'>;
  ask: AskOutside;
}

export function createGoogleSignIn({ addresses, ask }: Deps) {
  // An empty `secret` is left out of the form altogether, as spreading an empty string adds no
  // field.
  async function askForTokens(what: string, form: Record<string, string>, secret: string) {
    const { ok, status, body } = await ask(`${addresses.googleToken}/token`, {
      method: 'POST',
      form: { ...form, ...(secret && { client_secret: secret }) },
    });
    // A successful status without an access token counts as a refusal too. The other fields are
    // passed on unchecked.
    if (ok && own(body, 'access_token')) return body as TokenAnswer;
    // Kept apart from the message because isLoginRejected looks for "invalid_grant" in it. With
    // neither a description nor a code, the message reads like "refresh failed (500)".
    const reason = toText(own(body, 'error'));
    // A dead sign-in is often described as "Bad Request" only.
    throw new GoogleRefusal(
      toText(own(body, 'error_description')) || reason || `${what} failed (${status})`,
      {
        status,
        reason,
      },
    );
  }

  return {
    /** Where the streamer agrees. */
    buildAuthorizeUrl(clientId: string, state: string, challenge: string) {
      // "offline" asks for a refresh token, and "consent" makes Google give one again to an
      // account that agreed before.
      const query = new URLSearchParams({
        client_id: clientId,
        response_type: 'code',
        redirect_uri: REDIRECT_URI,
        scope: SCOPES.join(' '),
        code_challenge_method: 'S256',
        code_challenge: challenge,
        access_type: 'offline',
        prompt: 'consent',
        include_granted_scopes: 'true',
        ...(state && { state }),
      });
      return `${addresses.googleConsent}?${query}`;
    },
    // Google compares `redirect_uri` with the one in the consent address, so both use the same
    // constant.
    exchangeCode: (clientId: string, secret: string, code: string, verifier: string) =>
      askForTokens(
        'token exchange',
        {
          client_id: clientId,
          grant_type: 'authorization_code',
          code,
          redirect_uri: REDIRECT_URI,
          code_verifier: verifier,
        },
        secret,
      ),
    // When the answer brings no new refresh token, the caller has to keep the old one.
    refreshAccessToken: (clientId: string, secret: string, refreshToken: string) =>
      askForTokens(
        'refresh',
        { client_id: clientId, grant_type: 'refresh_token', refresh_token: refreshToken },
        secret,
      ),
    /** The sign-out holds whether Google hears of it or not. */
    async revoke(token: string) {
      await ask(`${addresses.googleToken}/revoke`, { method: 'POST', form: { token } }).catch(() => {});
    },
  };
}
