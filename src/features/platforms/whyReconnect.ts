import type { PlatformId } from '#shared/platforms/ids.ts';
import { t } from '../../i18n/index.ts';
import type { Live } from '../../live/index.tsx';

/** What a refused sign-in costs, although the chat may well come in; empty while nothing is refused. */
export function whyReconnect(
  platform: PlatformId,
  { twitchAuth, kickAuth }: Pick<Live, 'twitchAuth' | 'kickAuth'>,
): string {
  if (platform === 'kick' && kickAuth.authExpired) {
    return t(
      'Your Kick login expired, so bot messages, moderation and the names of new followers are missing on Kick. Reconnect to fix it.',
    );
  }
  if (platform !== 'twitch') return '';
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
}
