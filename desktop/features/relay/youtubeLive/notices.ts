/*
 * Turns the result of the latest YouTube check into notices in the bell, and takes them back once
 * their reason is gone. Each kind of trouble has its own key, and `shown` holds the keys added in
 * this run, so follow can be called again and again without adding a notice twice. A broadcast
 * that couldn't be ended goes its own way, through notEnded, because by then the stream is over
 * and its result is cleared.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Notifications } from '../../../notices/notifications.ts';
import type { CheckResult } from './check.ts';

const NOT_LIVE = 'relay:youtube-not-live';
const AUTO_STOP = 'relay:youtube-autostop';
const NOT_ENDED = 'relay:youtube-not-ended';

type Bell = Pick<Notifications, 'add' | 'resolveByKey'>;

/** Tells the streamer when YouTube needs a hand, once, and takes it back when it doesn't. */
export function createNotices(bell: Bell, t: Translate) {
  const shown = new Set<string>();
  // An earlier run may have ended before they were over.
  for (const key of [NOT_LIVE, AUTO_STOP]) bell.resolveByKey(key);

  // A key that is shown keeps its first title and body until it is settled: a later call with
  // other words changes nothing.
  function show(key: string, title: string, body: string) {
    if (shown.has(key)) return;
    shown.add(key);
    bell.add({
      kind: 'youtubeLive',
      type: 'relay',
      category: 'alert',
      title,
      body,
      dedupKey: key,
      link: { connections: 'youtube' },
    });
  }
  function settle(key: string) {
    if (shown.delete(key)) bell.resolveByKey(key);
  }

  function bodyOf({ waiting: [first], auto }: CheckResult) {
    // This notice already says what to do in YouTube Studio, so it stands without the sentence
    // about going live.
    if (auto?.exposed) return auto.notice;
    const trouble = auto?.error || auto?.notice;
    if (trouble) return t('{error} Open Sendaro to go live on YouTube.', { error: trouble });
    return t(
      'YouTube is getting your stream, but "{title}" is waiting for Go live. Open Sendaro to go live on YouTube.',
      { title: first?.title || t('your broadcast') },
    );
  }

  return {
    follow(result: CheckResult | null) {
      // No result is no reason to show or settle anything, so the bell stays as it is.
      if (!result) return;
      const { waiting, auto, autoStop } = result;
      if (waiting.length > 0 || auto?.error || auto?.notice) {
        const title = auto?.exposed ? t('Your YouTube stream is public') : t("YouTube isn't live yet");
        show(NOT_LIVE, title, bodyOf(result));
      } else settle(NOT_LIVE);
      if (!autoStop) return settle(AUTO_STOP);
      show(
        AUTO_STOP,
        t('YouTube Auto-stop is on'),
        t(
          'If your stream stops for about a minute, YouTube ends "{title}". Disconnect protection is off, so an OBS drop that long would end it. Open Sendaro for what to do.',
          { title: autoStop.title || t('your broadcast') },
        ),
      );
    },
    /** Null: all have ended. */
    notEnded(title: string | null) {
      if (title === null) {
        shown.delete(NOT_ENDED);
        // An earlier run of the app may have told it.
        return void bell.resolveByKey(NOT_ENDED);
      }
      show(
        NOT_ENDED,
        t('Your YouTube stream is still live'),
        t(
          'Your stream is over, but Sendaro couldn\'t end "{title}" on YouTube yet. End it in YouTube Studio.',
          { title: title || t('your broadcast') },
        ),
      );
    },
    // NOT_ENDED is left out, because it has to outlast the stream.
    settleAll: () => [NOT_LIVE, AUTO_STOP].forEach(settle),
  };
}
