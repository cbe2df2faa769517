/*
 * Leads the streamer through four steps in one card: picking a voice, picking chats and audience,
 * getting the sound heard, and a summary. The state of all steps lives in the hooks called here,
 * not in the step components, so choices outlast a step that unmounts, and the summary sees the
 * same values. Moving on writes the choices to the settings, while the Back button only changes
 * the step. The summary can send the streamer to an earlier step, and the next move forward then
 * leads straight back to it. Closing records whether the setup was done or skipped before telling
 * the parent.
 */
import './setup.css';
import { useEffect, useRef, useState } from 'react';
import { Presence } from '../../../components/motion/index.ts';
import { markTtsSetupDone } from '../../../components/onboarding/index.ts';
import { t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { useIsPhone } from '../obsSource.ts';
import { useChatChoice } from './chats.ts';
import { DoneStep, NEXT_LINE } from './DoneStep.tsx';
import { ObsStep } from './ObsStep.tsx';
import { useStream } from './useStream.ts';
import { VoiceStep } from './VoiceStep.tsx';
import { useVoiceChoice } from './voices.ts';
import { WhoStep } from './WhoStep.tsx';

/**
 * The order is the path: Next and Back move by index, and the marks and "Step 2 of 4" count from
 * it.
 */
const STEPS = ['voice', 'who', 'obs', 'done'] as const;
type Step = (typeof STEPS)[number];

const LOOK_EVERY_MS = 3000;

/** Switches read-aloud on for a streamer who never had it: from a voice to the first line that viewers hear. */
export default function SetupWizard({ onClose }: { onClose: () => void }) {
  // A step name that is set here decides the heading, the body, the footer and which of the two
  // polls below gets an interval.
  const [step, setStep] = useState<Step>('voice');
  /** The summary sent the streamer back, and waits for them. */
  const [isDetour, setDetour] = useState(false);
  const { name: app } = useStreamAppWords();
  const isPhone = useIsPhone();
  const voice = useVoiceChoice();
  // The summary needs both polls because its verdict rests on both answers. The other steps pass
  // an interval only for what they show, so "voice" passes null twice.
  const chats = useChatChoice(step === 'who' || step === 'done' ? LOOK_EVERY_MS : null);
  const stream = useStream(step === 'obs' || step === 'done' ? LOOK_EVERY_MS : null);
  const heading = useRef<HTMLHeadingElement>(null);
  const at = STEPS.indexOf(step);

  // One match is enough: with A and B selected and only B connected this is true. With nothing
  // selected it is false.
  const isConnected = chats.selected.some(platform => chats.connected.includes(platform));
  const isReady = Boolean(stream.isHeard) && isConnected;
  // All four entries are built on each render and one is picked, so each must be computable in any
  // step, not just its own.
  const [title, text] = {
    voice: [
      t('Pick a voice'),
      t(
        'Read-aloud (TTS) reads chat messages out in this voice. Links, commands and spam are skipped for you.',
      ),
    ],
    who: [t('Who gets read'), t('Pick the chats to read and who in them.')],
    obs: isPhone
      ? [
          t('Hear it on this PC'),
          t('While you stream from a phone, read-aloud plays in a browser on this PC, for you alone.'),
        ]
      : [
          t('Let your viewers hear it'),
          t('Read-aloud plays through one link in {app}, like the chat overlay.', { app }),
        ],
    done: isReady
      ? [
          t('Read-aloud is on'),
          isPhone ? t('Chat is read out on this PC from now on.') : t(NEXT_LINE[chats.heard]),
        ]
      : [
          t('Almost there'),
          isConnected
            ? isPhone
              ? t("You can't hear it until the link is open in a browser.")
              : t("Viewers can't hear it until the link is in {app}.", { app })
            : t('Connect the chats you picked so their messages are read.'),
        ],
  }[step];

  // The button that led here is gone, or means something else now.
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with every step.
  useEffect(() => {
    // The first render is left out so that opening the wizard doesn't take the focus. Later steps
    // move it to the heading, which can take it only because of its tabIndex of -1.
    if (!isFirst.current) heading.current?.focus();
    isFirst.current = false;
  }, [step]);

  function goOn() {
    // "Back" may have led through both, and the summary shows what was chosen.
    if (isDetour || step === 'voice') voice.save();
    // Going forward, each step saves just its own part. On a detour both are saved, even if only
    // one was opened.
    if (isDetour || step === 'who') chats.save();
    // The index stays in range because this runs only from the button shown before "done": at most
    // 2 + 1 = 3.
    setStep(isDetour ? 'done' : STEPS[at + 1]!);
    setDetour(false);
  }
  function goBack(to: Step) {
    // The footer's Back button leaves this flag alone, so stepping from "who" back to "voice" on a
    // detour still ends at the summary.
    setDetour(true);
    setStep(to);
  }
  function close(how: 'done' | 'skipped') {
    // Only the chats are restored. A voice that was saved on the way stays.
    if (how === 'skipped') chats.putBack();
    markTtsSetupDone(how);
    onClose();
  }

  const needsChat = step === 'who' && chats.selected.length === 0;
  // Changes only the label and weight of the button: the streamer may go on without being heard,
  // but not without a chat.
  const isLater = step === 'obs' && !stream.isHeard;
  return (
    <section className="ui-card speech-setup" aria-label={t('Read-aloud setup')}>
      <header>
        <span className="wizard-marks" aria-hidden="true">
          {STEPS.map((name, index) => (
            <i key={name} data-on={index <= at || undefined} />
          ))}
        </span>
        <span className="sd-hint">{t('Step {n} of {total}', { n: at + 1, total: STEPS.length })}</span>
        {step !== 'done' && (
          <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => close('skipped')}>
            {t('Skip setup')}
          </button>
        )}
      </header>
      <div key={step} className="wizard-step">
        <div>
          <h2 ref={heading} tabIndex={-1}>
            {title}
          </h2>
          <p>{text}</p>
        </div>
        {step === 'voice' && <VoiceStep voice={voice} />}
        {step === 'who' && <WhoStep chats={chats} />}
        {step === 'obs' && <ObsStep stream={stream} />}
        {step === 'done' && <DoneStep voice={voice} chats={chats} stream={stream} goBack={goBack} />}
      </div>
      <footer>
        {at > 0 && (
          <button
            key={`back ${step}`}
            type="button"
            className="ui-btn-ghost"
            onClick={() => setStep(STEPS[at - 1]!)}
          >
            {t('Back')}
          </button>
        )}
        <Presence as="span" show={needsChat} className="sd-hint">
          {t('Turn on a chat to read')}
        </Presence>
        {step === 'done' ? (
          <button
            type="button"
            className={isReady ? 'ui-btn' : 'ui-btn-secondary'}
            onClick={() => close('done')}
          >
            {isReady ? t('Done') : t('Finish for now')}
          </button>
        ) : (
          <button
            // A new one with each step: a double click moves one.
            key={step}
            type="button"
            className={isLater ? 'ui-btn-secondary' : 'ui-btn'}
            disabled={needsChat}
            onClick={goOn}
          >
            {isDetour ? t('Back to summary') : isLater ? t('Do this later') : t('Next')}
          </button>
        )}
      </footer>
    </section>
  );
}
