/*
 * Turns the sign-in state of Twitch, YouTube and Kick into a sentence on what is lost until the
 * streamer reconnects. The hook reads the three live values and returns a lookup, which picks the
 * platform's function from a table and calls it with them.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { t } from '../../i18n/index.ts';
import { type Live, useLive } from '../../live/index.tsx';

const WHY: Partial<
  Record<PlatformId, (auth: Pick<Live, 'twitchAuth' | 'youtubeAuth' | 'kickAuth'>) => string>
> = {
  kick: ({ kickAuth }) =>
    kickAuth.authExpired
      ? t(
          'Your Kick login expired, so bot messages, moderation and the names of new followers are missing on Kick. Reconnect to fix it.',
        )
      : '',
  youtube: ({ youtubeAuth }) =>
    youtubeAuth.authExpired
      ? t(
          "Your YouTube login expired, so Sendaro can't post, moderate or change stream info there. It still reads your chat. Reconnect to fix it.",
        )
      : '',
  twitch({ twitchAuth }) {
    // The order ranks the causes: with an invalid token and two missing scopes, only the expired
    // login is told.
    if (twitchAuth.tokenInvalid) {
      return t("Your Twitch login expired, so Twitch chat and events aren't coming in. Reconnect to fix it.");
    }
    if (twitchAuth.botRejected) {
      return t(
        'Twitch stopped accepting your sign-in for Sendaro Bot, so it left your chat and its replies may come from your own account. Reconnect to fix it.',
      );
    }
    return twitchAuth.missingScopes.length > 0
      ? t('An update added Twitch features that need new permissions. Reconnect to grant them.')
      : '';
  },
};

/** What a platform's refused sign-in costs, although the chat may well come in; empty while nothing is refused. */
export function useWhyReconnect() {
  const auth = {
    twitchAuth: useLive('twitchAuth'),
    youtubeAuth: useLive('youtubeAuth'),
    kickAuth: useLive('kickAuth'),
  };
  // A platform without an entry, such as Rumble, gives an empty string, just as one with nothing
  // to tell.
  return (platform: PlatformId) => WHY[platform]?.(auth) ?? '';
}
