import type { Translate } from '#shared/platforms/capabilities.ts';
import { SIGN_IN_NOTICE } from '../../notices/index.ts';
import type { Notifications } from '../../notices/notifications.ts';
import type { Store } from '../../store/index.ts';

const KEY = 'auth_fail:lastfm';
const AGAIN_MS = 6 * 3600 * 1000;

interface Deps {
  store: Pick<Store, 'settings'>;
  notifications: Pick<Notifications, 'add' | 'resolveByKey'>;
  t: Translate;
}

/** Tells that Last.fm refuses the streamer's key: while genres are blocked, every song is then refused too. */
export function createGenreKeyNotice({ store, notifications, t }: Deps) {
  const inUse = () => store.settings.music.blockedGenres.length > 0 && store.settings.music.lastFmApiKey;
  let told = inUse();

  return {
    /** Empty: the key works. */
    note(refusal: string) {
      if (!refusal || !inUse()) return void notifications.resolveByKey(KEY);
      notifications.add({
        ...SIGN_IN_NOTICE,
        title: t("Song requests are refused: genres can't be checked"),
        body: t(
          'Last.fm refuses your key ("{reason}"). Its keys work only while their owner pays for Last.fm Pro. Enter another key, or take the genres off your block list.',
          { reason: refusal },
        ),
        link: { tab: 'musicRequests' },
        dedupKey: KEY,
        cooldownMs: AGAIN_MS,
      });
    },
    /** After every save: another key, or no blocked genre, ends it. */
    follow() {
      if (inUse() === told) return;
      told = inUse();
      notifications.resolveByKey(KEY);
    },
  };
}
