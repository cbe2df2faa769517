/*
 * Plays the OAuth code flow with PKCE. The authorize route stores a code with its challenge and
 * redirect address, and the token route trades that code, a refresh token or the app's own
 * credentials for a new key. Each success ends in `grant`, which writes to the maps of the shared
 * state, where the relay also looks keys up.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { Answer, StandIn } from '../standIn.ts';
import type { Person, State } from './state.ts';

const refused = (error: string, error_description: string): Answer => ({
  status: 400,
  body: { error, error_description },
});

/** Kick's sign-in service. The streamer agrees at once, unless the state says otherwise. */
export function answerSignIn(server: StandIn, state: State) {
  function grant(user: Person | null, scopes: string): Answer {
    const [key, refresh] = [randomUUID(), randomUUID()];
    state.keys.set(key, { user, scopes });
    // The app's own key has no user, so no refresh token is stored, and spreading null below adds
    // nothing to the answer.
    if (user) state.refreshKeys.set(refresh, { user, scopes });
    return {
      body: {
        access_token: key,
        token_type: 'Bearer',
        expires_in: 7200,
        ...(user && { refresh_token: refresh, scope: scopes }),
      },
    };
  }

  server.answer('GET /oauth/authorize', ({ query }) => {
    const asked = (name: string) => query.get(name) ?? '';
    const code = randomUUID();
    state.codes.set(code, { challenge: asked('code_challenge'), redirect: asked('redirect_uri') });
    const answer = new URLSearchParams(state.declines ? { error: 'access_denied' } : { code });
    answer.set('state', asked('state'));
    return { status: 302, headers: { location: `${asked('redirect_uri')}?${answer}` } };
  });

  server.answer('POST /oauth/token', ({ body }) => {
    const form = Object.fromEntries(new URLSearchParams(String(body)));
    if (form.client_id !== state.app.id || form.client_secret !== state.app.secret) {
      return { status: 401, body: { error: 'invalid_client' } };
    }
    if (form.grant_type === 'client_credentials') return grant(null, '');
    if (form.grant_type === 'refresh_token') {
      const known = state.refreshKeys.get(form.refresh_token ?? '');
      if (!known) return refused('invalid_grant', 'The refresh token is invalid or expired');
      // Each one is good once.
      state.refreshKeys.delete(form.refresh_token!);
      return grant(known.user, known.scopes);
    }
    const code = state.codes.get(form.code ?? '');
    // Removed before the checks, so even a failed attempt uses the code up.
    state.codes.delete(form.code ?? '');
    const challenge = createHash('sha256')
      .update(form.code_verifier ?? '')
      .digest('base64url');
    if (!code || code.challenge !== challenge || code.redirect !== form.redirect_uri) {
      return refused('invalid_grant', 'The code is invalid');
    }
    // The scopes are those of the entry "key", which must therefore still be in the map.
    return grant(state.me, state.keys.get('key')!.scopes);
  });
}
