import type { Translate } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { createTimers } from '../lib/timers.ts';
import type { NoticeRequest } from '../notices/notifications.ts';
import { RECONNECT_WINDOW_MS } from '../platforms/index.ts';
import type { Tell } from './joining.ts';

const MINUTE = 60_000;

const SIGNED_OUT = 'auth_fail:twitch';
const LOST = 'lost:twitch';

export const isTwitch = (platform: string) => platform === 'twitch' || platform === 'twitch_events';

/** A reason in front of what follows from it. */
const sentence = (why: string) =>
  why && `${why[0]!.toUpperCase()}${why.slice(1)}${/[.!?。]$/.test(why) ? '' : '.'} `;

interface Deps {
  tell: Tell;
  t: Translate;
}

/** The bell's rows about connections: what an overlay can't show, and what only the streamer can mend. */
export function createConnectionNotices({ tell, t }: Deps) {
  const timers = createTimers();
  let isSignedOut = false;
  /** Set from the first sign of a lost line until it is back. */
  let cancelLost: (() => void) | null = null;
  /** What the lost line has last said of itself. */
  let why = '';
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

    /** A refused sign-in always comes as "needs_auth". All else is a lost line, which mostly mends itself. */
    twitch({ state, error }: ConnectionStatus, before: string | undefined) {
      if (state === before) return;
      const isOver = state === 'connected' || state === 'idle';
      if (isOver || state === 'needs_auth') {
        cancelLost?.();
        cancelLost = null;
        clear(LOST);
      }
      if (isOver) clear(SIGNED_OUT);
      isSignedOut = state === 'needs_auth' || (isSignedOut && !isOver);
      if (state === 'needs_auth') {
        add('twitch', {
          kind: 'signedout',
          type: 'auth_failure',
          title: t('Twitch reconnect needed'),
          body: t(
            'Twitch logged Sendaro out, so Twitch chat and alerts may stop. Click Platforms at the top, then Reconnect next to Twitch.',
          ),
          dedupKey: SIGNED_OUT,
          cooldownMs: 30 * MINUTE,
        });
      }
      why = isOver ? '' : (error ?? why);
      if (isOver || isSignedOut) return;
      cancelLost ??= timers.after(MINUTE, () =>
        add('twitch', {
          kind: 'unstable',
          type: 'platform_unstable',
          title: t('Sendaro lost its link to Twitch'),
          body: `${sentence(why)}${t("Follows, subs and other alerts don't arrive until it's back. Sendaro keeps trying.")}`,
          dedupKey: LOST,
          cooldownMs: 30 * MINUTE,
        }),
      );
    },
    stop: timers.stop,
  };
}
export type ConnectionNotices = ReturnType<typeof createConnectionNotices>;
