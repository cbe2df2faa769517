import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import type { NoticeRequest } from '../notices/notifications.ts';
import { RECONNECT_WINDOW_MS } from '../platforms/index.ts';
import type { HubFeatures } from './features.ts';
import type { Quietly } from './quietly.ts';

const HOUR = 3_600_000;
const MINUTE = 60_000;

const SIGN_IN_WORDS = ['401', 'unauthor', 'invalid', 'token', 'revoke', 'forbidden'];

export const isTwitch = (platform: string) => platform === 'twitch' || platform === 'twitch_events';

interface Deps {
  features: Partial<HubFeatures>;
  t: Translate;
  quietly: Quietly;
}

/** The bell's rows about connections: what an overlay can't show, and what only the streamer can mend. */
export function createConnectionNotices({ features, t, quietly }: Deps) {
  /** It leads to where the platform's sign-in and its state are. */
  const add = (connections: string, notice: Omit<NoticeRequest, 'category' | 'link'>) =>
    quietly('notices.add', () =>
      features.notifications?.add({ ...notice, category: 'alert', link: { connections } }),
    );
  const clear = (key: string) => quietly('notices.clear', () => features.notifications?.resolveByKey(key));

  return {
    unstable(platform: string, count: number) {
      const id = isTwitch(platform) ? 'twitch' : platform;
      const values = { platform: platformLabel(id), count };
      add(id, {
        kind: 'unstable',
        type: 'platform_unstable',
        title: t('{platform} connection unstable', values),
        body: t(
          "{platform} has reconnected {count} times in the last 5 minutes. Chat sent during reconnect gaps is lost: some messages won't reach overlays.",
          values,
        ),
        dedupKey: `unstable:${platform}`,
        cooldownMs: RECONNECT_WINDOW_MS,
      });
    },
    stable: (platform: string) => clear(`unstable:${platform}`),

    /**
     * Twitch's sign-in can't renew itself: an expired one leaves the event socket reconnecting in silence until
     * someone says so.
     */
    twitch({ state, error, attempt = 0 }: ConnectionStatus, before: string | undefined) {
      const words = String(error ?? '').toLowerCase();
      const stuck = state === 'reconnecting' && attempt >= 3;
      const failed = (state === 'error' || state === 'needs_auth') && state !== before;
      if (state === 'connected' && before !== 'connected') clear('auth_fail:twitch');
      if (!stuck && !failed) return;
      const signedOut = stuck || state === 'needs_auth' || SIGN_IN_WORDS.some(word => words.includes(word));
      add('twitch', {
        kind: 'signedout',
        type: 'auth_failure',
        title: t('Twitch reconnect needed'),
        body: signedOut
          ? t(
              'Twitch logged Sendaro out, so Twitch chat and alerts may stop. Click Platforms at the top, then Reconnect next to Twitch.',
            )
          : t(
              "Sendaro lost its link to Twitch, so follows, subs and other alerts may stop. It keeps trying; if alerts don't come back, click Platforms at the top and reconnect Twitch.",
            ),
        dedupKey: 'auth_fail:twitch',
        cooldownMs: 30 * MINUTE,
      });
    },

    tiktokPageSignedOut: () =>
      add('tiktok', {
        kind: 'signedout',
        type: 'auth_failure',
        title: t('TikTok page feed needs sign-in'),
        body: t(
          'Your TikTok login for the signed-in page feed has expired, so only the normal TikTok feed is running this stream. Sign in again under Connections → TikTok.',
        ),
        dedupKey: 'auth_fail:tiktok_page',
        cooldownMs: 6 * HOUR,
      }),
    tiktokPageSignedIn: () => clear('auth_fail:tiktok_page'),

    /** Most likely a login prompt or a CAPTCHA, which a streamer in VR can't see. */
    tiktokPageStalled: () =>
      add('tiktok', {
        kind: 'unstable',
        type: 'platform_unstable',
        title: t("TikTok page feed isn't receiving chat"),
        body: t(
          "The signed-in TikTok page loaded but no chat is coming through it. Your normal TikTok feed is unaffected. When you're at your desk: Connections → TikTok → Show capture page, and clear any login prompt or CAPTCHA.",
        ),
        dedupKey: 'tiktok_page_stalled',
        cooldownMs: 30 * MINUTE,
      }),
    tiktokPageCapturing: () => clear('tiktok_page_stalled'),
  };
}
export type ConnectionNotices = ReturnType<typeof createConnectionNotices>;
