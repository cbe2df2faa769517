import { cut, own, toNumber, toText } from '#shared/settings/rules.ts';
import { askOutside } from '../../lib/outside.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';

/**
 * The installed copy's own port, on every copy: Spotify only sends the browser to an address that its app names, and
 * refuses the name "localhost".
 */
export const SPOTIFY_REDIRECT = 'http://127.0.0.1:14563/spotify-callback';

const SCOPES = [
  'user-read-playback-state',
  'user-modify-playback-state',
  'user-read-currently-playing',
  'user-read-email',
  // Without it nobody learns whether the account has Premium.
  'user-read-private',
];
const PROBE_MS = 5000;

/** Spotify's sign-in service said no. Its `code` tells a sign-in that is gone from a passing trouble. */
export class SpotifySignInRefusal extends Error {
  readonly code: string;

  constructor(message: string, code: string) {
    super(message);
    this.code = code;
  }
}

function readKeys(body: unknown) {
  const refreshToken = toText(own(body, 'refresh_token'));
  return {
    access_token: toText(own(body, 'access_token')),
    /** Of a renewal often missing: the old one then stays good. */
    ...(refreshToken && { refresh_token: refreshToken }),
    expires_in: toNumber(own(body, 'expires_in')) || 3600,
  };
}

/** The app has no secret: who redeems a code proves with its verifier that it asked for it. */
export function createSpotifyAuth({
  addresses,
}: {
  addresses: Pick<ServiceAddresses, 'spotifySignIn' | 'spotifyApi'>;
}) {
  const post = (form: Record<string, string>, timeoutMs?: number) =>
    askOutside(`${addresses.spotifySignIn}/api/token`, { method: 'POST', form, timeoutMs });

  async function askKeys(form: Record<string, string>, failure: string) {
    const { ok, status, body } = await post(form);
    const keys = readKeys(body);
    // Without a key it isn't Spotify that has answered, and the old keys stay good.
    if (ok && keys.access_token) return keys;
    const code = toText(own(body, 'error'));
    const why = toText(own(body, 'error_description')) || code;
    throw new SpotifySignInRefusal(why || `${failure} failed (${status})`, code);
  }

  const codeForm = (clientId: string, code: string, verifier: string) => ({
    client_id: clientId,
    grant_type: 'authorization_code',
    code,
    redirect_uri: SPOTIFY_REDIRECT,
    code_verifier: verifier,
  });

  return {
    buildAuthorizeUrl(clientId: string, state: string, challenge: string) {
      const query = new URLSearchParams({
        client_id: clientId,
        response_type: 'code',
        redirect_uri: SPOTIFY_REDIRECT,
        scope: SCOPES.join(' '),
        code_challenge_method: 'S256',
        code_challenge: challenge,
        show_dialog: 'true',
        state,
      });
      return `${addresses.spotifySignIn}/authorize?${query}`;
    },
    exchangeCode: (clientId: string, code: string, verifier: string) =>
      askKeys(codeForm(clientId, code, verifier), 'token exchange'),
    refreshAccessToken: (clientId: string, refreshToken: string) =>
      askKeys({ client_id: clientId, grant_type: 'refresh_token', refresh_token: refreshToken }, 'refresh'),

    /** Null when Spotify doesn't tell. Throws its reason when it refuses this account. */
    async getMe(accessToken: string) {
      const headers = { authorization: `Bearer ${accessToken}` };
      const answer = await askOutside(`${addresses.spotifyApi}/me`, { headers }).catch(() => null);
      const read = (name: string) => toText(own(answer?.body, name));
      if (answer?.status === 403) {
        const why = toText(own(own(answer.body, 'error'), 'message')) || answer.text.trim();
        throw new SpotifySignInRefusal(cut(why, 300) || 'Spotify refuses this account', 'forbidden');
      }
      if (!answer?.ok || !read('id')) return null;
      return { id: read('id'), display_name: read('display_name'), product: read('product') };
    },

    /** False only when Spotify says so: it names an unknown app even where the code is made up. */
    async clientExists(clientId: string) {
      const answer = await post(codeForm(clientId, 'check', 'check'), PROBE_MS).catch(() => null);
      return own(answer?.body, 'error') !== 'invalid_client';
    },
  };
}
export type SpotifyAuth = ReturnType<typeof createSpotifyAuth>;
