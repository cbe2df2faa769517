/*
 * Edits how an alert is read aloud and shows whether a voice is ready for it. The state of the
 * voice is asked for again and again, and feeds both the notice and the test button. The line to
 * be spoken is made once from the edited look and the example event, then shown as a preview and
 * sent by the test, so the streamer hears what is written there.
 */
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { toText } from '#shared/settings/rules.ts';
import {
  CollapsibleCard,
  Field,
  MutedText,
  Notice,
  NoticeButton,
  onOff,
  TokenInput,
} from '../../../../components/controls/index.ts';
import { testsLockedText } from '../../../../components/testMode/index.ts';
import { t } from '../../../../i18n/index.ts';
import { type ApiError, apiPostWithToast, apiRequest } from '../../../../services/api.ts';
import { openTab } from '../../../../services/pageEvents.ts';
import { usePoll } from '../../../../services/usePoll.ts';
import { SpeechNeeds, useLacksVoice } from '../../../speech/index.ts';
import { spokenText } from '../words.ts';
import { useEdited } from './edited.ts';
import { ALERT_TOKENS } from './tokens.ts';

/**
 * Asking repeatedly lets the card notice a voice that was set up or failed in the meantime,
 * without a reload of the page.
 */
const ASK_EVERY_MS = 5000;

/** "missing": an update waits for a restart. */
type Voice = Answer<'GET /api/alertbox/tts'> | 'missing' | null;

/**
 * Three kinds of answer share one state: `null` before the first reply, 'missing' when the app
 * does not know this address (404), and otherwise the app's own report.
 */
function useVoice() {
  const [voice, setVoice] = useState<Voice>(null);
  // A failed request other than a 404 is swallowed here, so a short break in the connection does
  // not make the card flicker.
  usePoll(() => {
    apiRequest('GET /api/alertbox/tts').then(setVoice, (error: ApiError) => {
      // Whatever else goes wrong, the last answer still holds.
      if (error.status === 404) setVoice('missing');
    });
  }, ASK_EVERY_MS);
  return voice;
}

/** Whether alerts can be spoken now. */
function VoiceState({ voice }: { voice: Voice }) {
  // Has to come before the other checks: 'missing' is a string that is not empty, so it would pass
  // the next one and then be read as a report.
  if (voice === 'missing')
    return (
      <Notice tone="warning">{t('Spoken alerts need Sendaro restarted once to finish updating.')}</Notice>
    );
  // Still `null`, so nothing is known yet. This is shown as waiting, not as a problem.
  if (!voice) return <MutedText>{t('Checking the voice…')}</MutedText>;
  return voice.ready ? (
    <MutedText>
      {t('Spoken by {engine}, your TTS voice. Your censor and blocked-users list apply.', {
        engine: voice.label,
      })}
    </MutedText>
  ) : (
    <Notice
      tone="warning"
      action={
        <NoticeButton isMain onClick={() => openTab('ttsEngine')}>
          {t('Open TTS')}
        </NoticeButton>
      }
    >
      {t('{reason}, so alerts are not spoken until that is fixed (TTS, Engine).', { reason: voice.reason })}
    </Notice>
  );
}

/**
 * Gives the first thing that keeps a test from being spoken, or an empty string if there is none.
 * The order goes from what must be known first to what matters last: a voice that is not ready
 * names its own reason, and the lock on tests is mentioned only when all else is fine.
 */
function whyNot(voice: Voice, isVoiceless: boolean) {
  if (voice === 'missing') return t('Needs a restart first');
  if (!voice) return t('Checking the voice…');
  if (!voice.ready) return voice.reason;
  if (isVoiceless) return t('No voice is set up yet');
  return voice.productionMode ? testsLockedText() : '';
}

/**
 * Tries the voice with the previewed line. The button is held back by any obstacle and while a
 * request is under way, so a second press can't send the line twice.
 */
function VoiceTest({ voice, text, event }: { voice: Voice; text: string; event: PlatformEvent }) {
  const [state, setState] = useState<'idle' | 'sending' | 'sent'>('idle');
  // `typeof null` is 'object' as well, so the `?.` is needed for the time before the first answer.
  const label = typeof voice === 'object' && voice?.label;
  // True only for a voice that would otherwise speak. For one that is not ready, the lock is not
  // the thing to point at.
  const isLocked = typeof voice === 'object' && voice?.ready && voice.productionMode;
  // The hook stands in the argument list, so it runs at every render, as hooks must. Moved into a
  // branch of `whyNot` it would not.
  const obstacle = whyNot(voice, useLacksVoice());

  async function say() {
    setState('sending');
    // Sends the finished text, not the template, with the platform and user of the example event
    // beside it. `test` marks it as a trial.
    const answer = await apiPostWithToast('POST /api/alertbox/speak', {
      body: { text, test: true, platform: event.platform, user: toText(event.user) },
      failMessage: t('The voice did not speak'),
    });
    // Without an answer the button returns to its first state and can be pressed again. After a
    // success the note stays until the next press.
    setState(answer ? 'sent' : 'idle');
  }

  return (
    <div className="sd-line">
      <button
        type="button"
        className="ui-btn-secondary"
        disabled={obstacle !== '' || state === 'sending'}
        title={obstacle || t('Say the line below now, with your TTS voice')}
        onClick={say}
      >
        {state === 'sending' ? t('Speaking…') : t('Test voice')}
      </button>
      {isLocked && <MutedText>{t('Tests are locked (top bar).')}</MutedText>}
      {state === 'sent' && !isLocked && (
        <span role="status" className="sd-hint">
          {label ? t('Sent to {engine}.', { engine: label }) : t('Sent to the voice engine.')}
        </span>
      )}
    </div>
  );
}

/** The alert as a voice reads it. `event` is an example. */
export function SpeechCard({ event }: { event: PlatformEvent }) {
  // For a rule this includes its overrides, so a rule with a spoken line of its own is previewed
  // with that line.
  const { section: look, change, toggle, slider } = useEdited();
  // Asked for even while speech is off, because the state of the voice is shown in either case.
  const voice = useVoice();
  const isVoiceless = useLacksVoice();
  // May come out empty, and the preview then says “nothing” instead of showing a pair of empty
  // quotes.
  const text = spokenText(look, event);
  return (
    <CollapsibleCard id="alertSpeech" title={t('Spoken alert')} summary={onOff(look.ttsEnabled)}>
      {toggle('ttsEnabled', t('TTS'))}
      <MutedText>
        {t(
          'Chat lines that came before are read first: in a quick chat, an alert may wait 45 seconds for its voice.',
        )}
      </MutedText>
      {look.ttsEnabled && <SpeechNeeds />}
      {look.ttsEnabled && (
        <>
          <Field label={t('Says')}>
            <TokenInput
              tokens={ALERT_TOKENS}
              placeholder={DEFAULTS.settings.alertBoxOverlay.ttsTemplate}
              value={look.ttsTemplate}
              onChange={ttsTemplate => change({ ttsTemplate })}
            />
          </Field>
          <MutedText>
            {t(
              '{message} is what the viewer wrote with a tip, a cheer or a Super Chat. This alert would say: {preview}',
              { preview: text ? t('“{text}”', { text }) : t('“nothing”') },
            )}
          </MutedText>
          {slider('ttsDelayMs', t('Wait ms'), 0, 6000, {
            step: 100,
            suffix: '',
            hint: t(
              'How soon after the alert the voice may start, so that it does not talk over the alert sound.',
            ),
          })}
        </>
      )}
      {!isVoiceless && <VoiceState voice={voice} />}
      {look.ttsEnabled && <VoiceTest voice={voice} text={text} event={event} />}
    </CollapsibleCard>
  );
}
