import { own, toNumber, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { type AskKick, entryOf, refusal } from './request.ts';

/** A scope added here needs every streamer to sign in once more. */
export const SCOPES = [
  'user:read',
  'channel:read',
  'channel:write',
  'events:subscribe',
  'chat:write',
  'moderation:ban',
  'moderation:chat_message:manage',
  'streamkey:read',
] as const;
export type KickScope = (typeof SCOPES)[number];

const USUAL_LIFE_S = 3600;

interface Deps {
  ask: AskKick;
  addresses: Pick<ServiceAddresses, 'kickSignIn'>;
  /** Of this copy's own server, which the browser comes back to. */
  port: number;
}

/** Kick wants the app's secret with every token, also where the browser has proved itself. */
export function createSignIn({ ask, addresses, port }: Deps) {
  /** The streamer registers this address with their Kick app. */
  const redirect_uri = `http://localhost:${port}/kick-callback`;

  /** Fails in Kick's own words, unchanged: they tell a dead sign-in from a passing failure. */
  async function grant(form: Record<string, string>, what: string) {
    const { ok, status, body } = await askOutside(`${addresses.kickSignIn}/oauth/token`, {
      method: 'POST',
      form,
    });
    const access_token = toText(own(body, 'access_token'));
    if (!ok || !access_token) {
      const why = toText(own(body, 'error_description')) || toText(own(body, 'error'));
      throw new Error(why || `${what} failed (${status})`);
    }
    return {
      access_token,
      refresh_token: toText(own(body, 'refresh_token')),
      /** Seconds. */
      expires_in: toNumber(own(body, 'expires_in')) || USUAL_LIFE_S,
      scope: toText(own(body, 'scope')),
    };
  }

  return {
    buildAuthorizeUrl(client_id: string, state: string, code_challenge: string) {
      const query = new URLSearchParams({
        client_id,
        response_type: 'code',
        redirect_uri,
        scope: SCOPES.join(' '),
        code_challenge_method: 'S256',
        code_challenge,
        ...(state && { state }),
      });
      return `${addresses.kickSignIn}/oauth/authorize?${query}`;
    },
    exchangeCode: (client_id: string, client_secret: string, code: string, code_verifier: string) =>
      grant(
        { grant_type: 'authorization_code', client_id, client_secret, code, code_verifier, redirect_uri },
        'token exchange',
      ),
    refreshAccessToken: (client_id: string, client_secret: string, refresh_token: string) =>
      grant({ grant_type: 'refresh_token', client_id, client_secret, refresh_token }, 'refresh'),
    /** For the streamer's Kick app itself, without anyone's login. */
    appAccessToken: (client_id: string, client_secret: string) =>
      grant({ grant_type: 'client_credentials', client_id, client_secret }, 'app token'),

    /** Whose token it is. */
    async getMe(token: string) {
      const answer = await ask(token, '/v1/users');
      if (!answer.ok) throw refusal(answer, 'users lookup failed');
      const user = entryOf(answer.body) ?? answer.body;
      const userId = toText(own(user, 'user_id')) || toText(own(user, 'id'));
      if (!userId) return null;
      return {
        userId,
        name: (toText(own(user, 'name')) || toText(own(user, 'username'))).trim(),
        avatarUrl: toText(own(user, 'profile_picture')).trim(),
      };
    },
  };
}
