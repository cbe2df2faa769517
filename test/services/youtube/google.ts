/*
 * Plays Google's OAuth endpoints: consent, token and revocation. Consent remembers the PKCE
 * challenge, against which the token call checks its verifier. Access tokens go into the shared
 * `state.tokens`, where the Data API looks them up.
 */
import { createHash } from 'node:crypto';
import type { Responder } from '../standIn.ts';
import type { State } from './state.ts';

const refuse = (error: string, error_description: string) => ({
  status: 400,
  body: { error, error_description },
});

/** Google's sign-in: the consent page agrees at once and sends the browser back. */
export function google({ state, newId }: State): Record<string, Responder> {
  /** What the next code belongs to. */
  let challenge: string | null = null;

  return {
    'GET /consent'({ query }) {
      // One challenge is kept at a time, so a second consent replaces the first.
      challenge = query.get('code_challenge');
      const back = new URL(query.get('redirect_uri') ?? '');
      const [name, answer] = state.declines ? ['error', 'access_denied'] : ['code', 'code'];
      back.search = String(new URLSearchParams({ [name]: answer, state: query.get('state') ?? '' }));
      return { status: 302, headers: { location: back.href } };
    },
    'POST /token'({ body }) {
      const form = new URLSearchParams(String(body));
      const renews = form.get('grant_type') === 'refresh_token';
      const proof = createHash('sha256')
        .update(form.get('code_verifier') ?? '')
        .digest('base64url');
      // A renewal must show the current refresh token; a first exchange needs a verifier whose
      // SHA-256 hash equals the challenge.
      if (renews ? form.get('refresh_token') !== state.refreshToken : proof !== challenge) {
        return refuse('invalid_grant', 'Bad Request');
      }
      const access_token = newId('access');
      state.tokens.add(access_token);
      // A renewal keeps the refresh token and leaves it out of the answer.
      if (!renews) state.refreshToken = newId('refresh');
      const fresh = { access_token, expires_in: 3600, scope: state.scope };
      return { body: renews ? fresh : { ...fresh, refresh_token: state.refreshToken } };
    },
    'POST /revoke'({ body }) {
      state.tokens.delete(new URLSearchParams(String(body)).get('token') ?? '');
      // Renewing with the earlier token is refused from here on.
      state.refreshToken = null;
      return {};
    },
  };
}
