import type { Translate } from '#shared/platforms/capabilities.ts';
import { itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { TwitchAuth } from '../../connectors/twitchAuth.ts';

interface Deps {
  auth: Pick<TwitchAuth, 'validate' | 'helix'>;
  t: Translate;
}

/**
 * The record of a new sign-in, once Twitch has said whose key this is. With a client of its own, the app takes no key
 * that was made for another one.
 */
export async function readNewSignIn(token: string, ownClientId: string, { auth, t }: Deps) {
  const info = await auth.validate(token);
  if (!info?.user_id) throw new Error(t("Twitch didn't confirm the login. Try connecting Twitch again."));
  const { client_id: clientId, user_id, login, expires_in } = info;
  if (ownClientId && clientId !== ownClientId) throw new Error('Client ID mismatch');

  const answer = await auth.helix(clientId, token, '/users').catch(() => null);
  const [user] = itemsOf(own(answer?.body, 'data'));
  if (user && toText(own(user, 'id')) !== user_id) throw new Error('token/user mismatch');
  return {
    clientId,
    tokens: { access_token: token, expires_in, obtained_at: Date.now() },
    user: {
      user_id,
      login: toText(own(user, 'login')) || login,
      display_name: toText(own(user, 'display_name')) || login,
    },
  };
}
