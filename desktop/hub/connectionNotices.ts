import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import type { NoticeRequest } from '../notices/notifications.ts';
import { RECONNECT_WINDOW_MS } from '../platforms/index.ts';
import type { Tell } from './joining.ts';

const MINUTE = 60_000;

const SIGN_IN_WORDS = ['401', 'unauthor', 'invalid', 'token', 'revoke', 'forbidden'];

export const isTwitch = (platform: string) => platform === 'twitch' || platform === 'twitch_events';

interface Deps {
  tell: Tell;
  t: Translate;
}

/** The bell's rows about connections: what an overlay can't show, and what only the streamer can mend. */
export function createConnectionNotices({ tell, t }: Deps) {
  /** It leads to where the platform's sign-in and its state are. */
  const add = (connections: string, notice: Omit<NoticeRequest, 'category' | 'link'>) =>
    tell('notice', { ...notice, category: 'alert', link: { connections } });
  const clear = (key: string) => tell('noticeSettled', key);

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
  };
}
export type ConnectionNotices = ReturnType<typeof createConnectionNotices>;
