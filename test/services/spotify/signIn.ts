/*
 * Plays the authorization code flow with PKCE. The first route sends a code to the redirect
 * address, and the second trades it for an access key and a refresh key, or renews an access key.
 * The state joins the two, and the access keys put there are the ones the API routes accept.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { Answer, StandIn } from '../standIn.ts';
import type { State } from './state.ts';

const refused = (error: string, error_description: string): Answer => ({
  status: 400,
  body: { error, error_description },
});

/** Spotify's sign-in service. The streamer agrees at once, unless the state says otherwise. */
export function answerSignIn(server: StandIn, state: State) {
  server.answer('GET /authorize', ({ query }) => {
    const asked = (name: string) => query.get(name) ?? '';
    const code = randomUUID();
    const redirect = asked('redirect_uri');
    // Kept under the code because the token request has to match all three.
    state.codes.set(code, { clientId: asked('client_id'), challenge: asked('code_challenge'), redirect });
    const answer = new URLSearchParams(state.declines ? { error: 'access_denied' } : { code });
    // Goes back unchanged on both outcomes, so the caller can tell which request is answered.
    answer.set('state', asked('state'));
    return { status: 302, headers: { location: `${redirect}?${answer}` } };
  });

  server.answer('POST /api/token', ({ body }) => {
    const form = Object.fromEntries(new URLSearchParams(String(body)));
    const clientId = form.client_id ?? '';
    if (!state.apps.has(clientId)) return refused('invalid_client', 'Invalid client');
    const key = randomUUID();
    const grant = (extra = {}): Answer => {
      // The key counts from here on, so a refused request leaves none behind.
      state.keys.set(key, clientId);
      return { body: { access_token: key, token_type: 'Bearer', expires_in: 3600, ...extra } };
    };
    // The refresh key must belong to the app that asks. It stays valid and no new one is sent, so
    // the caller has to keep it.
    if (form.grant_type === 'refresh_token') {
      return state.refreshKeys.get(form.refresh_token ?? '') === clientId
        ? grant()
        : refused('invalid_grant', 'Refresh token revoked');
    }
    const code = state.codes.get(form.code ?? '');
    // Removed before the checks, so a code is good for one try, even a failed one.
    state.codes.delete(form.code ?? '');
    const challenge = createHash('sha256')
      .update(form.code_verifier ?? '')
      .digest('base64url');
    // An unknown code already fails the first comparison, so the others can rely on it being
    // there.
    if (code?.clientId !== clientId || code.challenge !== challenge || code.redirect !== form.redirect_uri) {
      return refused('invalid_grant', 'Invalid authorization code');
    }
    const refresh = randomUUID();
    state.refreshKeys.set(refresh, clientId);
    return grant({ refresh_token: refresh });
  });
}
