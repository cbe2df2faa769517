/*
 * Gives the relay two things for Twitch, YouTube and Kick: functions that fetch a stream key, and
 * a function that describes the account behind it. The description is built anew from the store
 * and the sign-in views at each call, so it follows a sign-in or sign-out.
 */
import type { KeyAccounts, KeySources } from '../features/relay/index.ts';
import { notInThisCopyText } from './routes/startSignIn.ts';
import type { Ground, Platforms } from './wiring/ground.ts';

/** Whose stream key the app can fetch by itself, and from which account. */
export function createStreamKeys(
  { store, account, t }: Pick<Ground, 'store' | 'account' | 't'>,
  { twitch, kick, youtube }: Platforms,
) {
  const keySources: KeySources = {
    twitch: twitch.actions.getStreamKey,
    kick: kick.api.getStreamKey,
    // YouTube's key call takes a token as its argument, so a missing one ends here with a text
    // that tells the user what to do.
    async youtube() {
      const token = await youtube.signIn.getAccessToken();
      if (!token) throw new Error(t('Connect YouTube in Platforms first.'));
      return youtube.auth.getStreamKey(token);
    },
  };
  const keyAccounts: KeyAccounts = () => {
    const { twitchAuth, youtubeAuth } = store;
    const kickView = kick.session.view();
    // Through the account, every sign-in works without a client of one's own.
    const missing = (hasClient: boolean, text: string) => (hasClient || account()?.active() ? '' : text);
    // An empty setup means that sign-in can start. For Twitch and YouTube a token alone doesn't
    // count as connected: the user must be known as well.
    return {
      twitch: {
        connected: Boolean(twitchAuth.tokens?.access_token && twitchAuth.user),
        name: twitchAuth.user?.display_name || twitchAuth.user?.login || '',
        start: '/api/twitch/auth/start',
        setup: missing(Boolean(twitch.twitch.clientId()), notInThisCopyText('Twitch', t)),
      },
      youtube: {
        connected: Boolean(youtubeAuth.tokens?.access_token && youtubeAuth.user),
        name: youtubeAuth.user?.title || youtubeAuth.user?.handle || '',
        start: '/api/youtube/auth/start',
        setup: missing(
          youtube.signIn.view().hasClientId,
          t("YouTube's sign-in isn't set up yet: it needs a Client ID."),
        ),
      },
      kick: {
        connected: kickView.connected,
        name: kickView.user?.name ?? '',
        start: '/api/kick/auth/start',
        setup: missing(
          kickView.configured,
          t("Kick's sign-in isn't set up yet: it needs your Kick app's Client ID and Secret."),
        ),
      },
    };
  };
  return { keySources, keyAccounts };
}
