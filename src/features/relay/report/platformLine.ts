/*
 * Sums up one platform in a text and a tone. The checks run from worst to best and the first that
 * fits returns, so their order decides what is said when several things are true. Only the branch
 * for drops gathers several facts into one text.
 */
import { clockTime } from '#shared/clockTime.ts';
import type { ReportPlatform } from '#shared/contract/relayReport.ts';
import { neverTookStream } from '#shared/relay/reportTrouble.ts';
import { sentences } from '#shared/sentences.ts';
import { t, tp } from '../../../i18n/index.ts';
import type { Wording } from '../wording/tone.ts';

/**
 * Called only with at least one reconnect. 3 drops and 3 reconnects give "came back each time", 3
 * and 2 give "came back 2 times".
 */
function cameBack(drops: number, reconnects: number) {
  if (reconnects === drops) return drops === 1 ? t('came back') : t('came back each time');
  return tp(reconnects, 'came back once', 'came back {count} times');
}

/** How one platform did, from the worst that can be said of it. */
export function platformReportLine(platform: ReportPlatform, totalMs: number): Wording {
  const { failed, drops, reconnects, stoppedByHand, lastError } = platform;
  const time = clockTime(platform.liveMs);
  // Zero or missing stays falsy, so it adds no sentence to the parts and skips the check for
  // lateness further down.
  const late =
    platform.behindMs && t('Viewers had it late for {time}.', { time: clockTime(platform.behindMs) });
  // Stands before the drops: a platform with 3 drops that then failed is told as stopped, and its
  // drops go unmentioned.
  if (failed) {
    const text = lastError
      ? t('Stopped: {error} Live for {time}.', { error: lastError, time })
      : t('Stopped. Live for {time}.', { time });
    return { text, tone: 'attention' };
  }
  // Has to come before the drops too, or a platform that never went live could be told as one that
  // dropped.
  if (neverTookStream(platform)) {
    const text = lastError ? t('Never live: {error}', { error: lastError }) : t('Never live.');
    return { text, tone: 'attention' };
  }
  if (drops > 0) {
    const dropped = tp(drops, 'Dropped once', 'Dropped {count} times');
    const parts = [
      reconnects > 0
        ? t('{dropped}, {back}.', { dropped, back: cameBack(drops, reconnects) })
        : t('{dropped}.', { dropped }),
      t('Live for {live} of {total}.', { live: time, total: clockTime(totalMs) }),
      lastError && t('Last error: {error}', { error: lastError }),
      late,
    ];
    return { text: sentences(parts), tone: 'warning' };
  }
  if (late) return { text: late, tone: 'warning' };
  // A cut tells how much of the stream the platform got. Only the cut 'failed' is a warning and
  // names the last error; other cuts are muted. One stopped by hand skips this and gets its own
  // sentence below.
  if (platform.cut && !stoppedByHand) {
    const text = t('Live for {live} of {total}.', { live: time, total: clockTime(totalMs) });
    if (platform.cut !== 'failed') return { text, tone: 'muted' };
    const error = lastError && t('Last error: {error}', { error: lastError });
    return { text: sentences([text, error]), tone: 'warning' };
  }
  if (stoppedByHand) return { text: t('Stopped by you after {time}.', { time }), tone: 'muted' };
  return { text: t('Live with no drops.'), tone: 'success' };
}
