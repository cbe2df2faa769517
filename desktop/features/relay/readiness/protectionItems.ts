/*
 * Says what viewers would see if the stream broke off, as a list with one item or none.
 * protectionItem tests the situations from the most pressing down and returns at the first that
 * fits: protection suspended, protection waiting for the next stream, a clip being made or failed,
 * no clip, and a clip that no longer fits. An empty list means that a fitting clip is ready.
 */
import type { RelayStatus } from '#shared/contract/relay.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { soundValues, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { checkItem, type RelayCheckItem } from '#shared/relay/rules/index.ts';
import { streamAppName } from '#shared/streamApps/index.ts';

type Situation = Pick<
  RelayStatus,
  'protectionSuspended' | 'protectionMisfit' | 'protectionPending' | 'brb' | 'ingestApp'
>;

/**
 * Only "audio" asks for other sound settings; any other value, null included, gets the advice on
 * video. Where OBS's own output isn't known, the usual one fills in the kHz and loudspeakers.
 */
function suspendedDetail(situation: Situation, t: Translate) {
  const { protectionSuspended: reason, protectionMisfit, brb, ingestApp } = situation;
  const values = { reason: reason ?? '', app: streamAppName(ingestApp, t) };
  return protectionMisfit === 'audio'
    ? t(
        '{reason} Set {app} to AAC sound, {khz} kHz and {loudspeakers}, then turn protection off and on to try again.',
        { ...values, ...soundValues(brb.obsOutput ?? USUAL_OUTPUT) },
      )
    : t('{reason} Set {app} to H.264 video, then turn protection off and on to try again.', values);
}

/** What viewers would see if the stream broke off now, where that isn't the streamer's own clip. */
export function protectionItem(situation: Situation, t: Translate): RelayCheckItem[] {
  const { ready, stale, sourceKept, job } = situation.brb;
  // A function, so the sentence is translated only in the cases that show it.
  const untilDone = () => t("Until it's done, a drop shows a plain screen.");
  // Has to come before the clip is looked at: while protection is off, even a fitting clip
  // wouldn't be shown.
  if (situation.protectionSuspended) {
    const title = t('Disconnect protection is off for now.');
    return [checkItem('warn', 'protection-off', title, suspendedDetail(situation, t))];
  }
  if (situation.protectionPending) {
    const title = t("This stream isn't protected.");
    const detail = t('Turned on during a stream: it starts protecting from your next stream.');
    return [checkItem('warn', 'protection-next', title, detail)];
  }
  if (job?.state === 'converting') {
    // An older clip that still fits covers a drop meanwhile, so the detail stays empty.
    const hasOther = ready && !stale;
    return [checkItem('info', 'brb-making', t('Your BRB clip is being made.'), hasOther ? '' : untilDone())];
  }
  // A job that is there but not converting counts as failed.
  if (job) return [checkItem('warn', 'brb-error', t("Your BRB clip couldn't be made."), job.error)];
  if (!ready) {
    return [
      checkItem(
        'info',
        'brb-none',
        t('A drop shows a plain screen.'),
        t('Add your own BRB clip or image under Disconnect protection.'),
      ),
    ];
  }
  if (!stale) return [];
  // Both cases share one id. With the source kept the clip is re-made without the streamer, so it
  // is a hint; otherwise the streamer has to act, so it is a warning.
  return sourceKept
    ? [
        checkItem(
          'info',
          'brb-stale',
          t("Your BRB clip is being re-made for OBS's new output settings."),
          untilDone(),
        ),
      ]
    : [
        checkItem(
          'warn',
          'brb-stale',
          t('Your BRB clip was made for other OBS settings.'),
          t('Pick it again so it matches OBS. Until then, a drop shows a plain screen.'),
        ),
      ];
}
