/*
 * Turns the saved Spotify sign-in's date into one notice that is raised while a number of days is
 * known and withdrawn otherwise. Nothing is remembered between calls: each reads the store afresh,
 * so the check has to run again after a sign-in, a renewal or a sign-out for the notice to match.
 */
import { spotifyDaysLeft } from '#shared/music/spotifyEnding.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';

const KEY = 'auth_fail:spotify_ends';
const AGAIN_MS = 4 * 24 * 3600 * 1000;

interface Deps {
  store: Pick<Store, 'spotifyAuth'>;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  t: Translate;
  tp: TranslateCount;
}

/** Asks for a new sign-in in time: the old one could end in mid-stream. */
export const createEndingNotice =
  ({ store, notifications, t, tp }: Deps) =>
  () => {
    const { tokens, signedInAt } = store.spotifyAuth;
    // Null when nobody is signed in, and also when spotifyDaysLeft gives no number; both withdraw
    // a notice raised earlier.
    const days = tokens ? spotifyDaysLeft(signedInAt) : null;
    if (days === null) return void notifications.resolveByKey(KEY);
    notifications.add({
      ...SIGN_IN_NOTICE,
      title: t('Connect Spotify again soon'),
      body: tp(
        days,
        'Spotify ends every sign-in after six months, and yours has {count} day left. Open Music → Setup, disconnect and connect again.',
        'Spotify ends every sign-in after six months, and yours has {count} days left. Open Music → Setup, disconnect and connect again.',
      ),
      link: { tab: 'musicSetup' },
      dedupKey: KEY,
      cooldownMs: AGAIN_MS,
    });
  };
