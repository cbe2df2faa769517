/*
 * Reads a step's text aloud, by speech.speak for the native engine and by speakOutside for the
 * others. The text is filled in, the speaker is checked for a blocked name, and the text is then
 * made sayable before it goes to an engine with its origin and urgency. Every check that stops it
 * on the way leaves a skipped line with the reason.
 */
import type { ShownMessage } from '#shared/contract/hub.ts';
import { cut } from '#shared/settings/rules.ts';
import { orElse } from '../../../lib/guard.ts';
import type { Speech } from '../../speech/index.ts';
import type { Run } from '../run.ts';
import { orError, type Steps } from './step.ts';

/** How the speech queue names what speaks. */
function originOf({ triggerType, tokens, action }: Run) {
  return triggerType === 'twitch_redeem'
    ? ({ source: 'redeem', triggerLabel: tokens.rewardTitle || 'Redeem' } as const)
    : ({ source: 'action', triggerLabel: action.name || 'Action' } as const);
}

/** What viewers give for without paying money. */
const GIVEN = new Set<unknown>(['reward', 'redeem', 'sub', 'resub', 'gift_sub']);
/** Alerts come one by one already, what the streamer tries is always heard, and the others come once in a while. */
const ALWAYS_HEARD = new Set([
  ...['alert', 'manual', 'goal_complete', 'timer_finished', 'wheel_result'],
  ...['poll_ended', 'twitch_poll_ended', 'twitch_prediction_ended'],
]);
/**
 * What began the run counts before its own trigger: with begunBy "manual" a text is urgent,
 * whatever triggerType says. Without begunBy the trigger decides.
 */
const isUrgent = ({ triggerType, begunBy = triggerType, message }: Run) =>
  ALWAYS_HEARD.has(begunBy) || Boolean(message.money) || GIVEN.has(message.eventClass);

/** The rules for who is read aloud don't count here, but for names that never are. */
export const createSpeechSteps = (speech: Speech['forActions']): Steps => ({
  speak: orError('speak error', ({ run, message, stored, fill, isOn, log, failed, skipped }) => {
    // Asked before anything is filled in, as the action may have been switched off since the run
    // began.
    if (!run.isWanted()) return skipped('speak: skipped (the action was switched off)');
    const written = fill('text');
    const voice = fill('voice');
    if (!written) return skipped('speak: skipped (empty text)');
    const { user = '', userName = '', uniqueId } = run.tokens;
    const platform = message.platform || 'twitch';
    const blocked = speech.blockedName({ platform, user, userName, uniqueId });
    if (blocked) return skipped(`speak: skipped (blockedUser ${blocked})`);
    const text = orElse(written, () => speech.aloud(speech.withSayable(written, user || userName), platform));
    // The text can be blank here although the written one wasn't, so it is checked a second time.
    if (!text.trim()) return skipped('speak: skipped (censor stripped to empty)');

    const speaker = user || userName;
    const readUsername = isOn('readUsername');
    // The outside engines are handed this text, while the native one gets the text without this
    // change and the readUsername flag in its request.
    const spoken = speech.withName({ platform, user: speaker, text, readUsername });
    const shown = cut(spoken, 80);
    const engine = speech.engineFor(stored('engine'));
    const origin = originOf(run);
    console.log('[SPEAK-DIAG]', run.action.name, run.triggerType, engine, speaker, shown);

    const request = {
      platform,
      user: speaker,
      text,
      readUsername,
      sender: message as ShownMessage,
      ...(isUrgent(run) && { isPaid: true as const }),
      ...origin,
    };
    if (engine === 'native') {
      const answer = speech.speak(request);
      return answer.ok
        ? log(`speak[native]: ok=true reason="" alias="${answer.alias}" ${shown}`)
        : skipped(`speak[native]: ok=false reason="${answer.reason}" alias="" ${shown}`);
    }
    // With isFull set the text counts as skipped; any other error is a failure.
    const { ok, error, isFull } = speech.speakOutside(engine, spoken, request, voice);
    if (ok) log(`speak[${engine}]: ${shown}`);
    else (isFull ? skipped : failed)(`speak: skipped (${error})`);
  }),
});
