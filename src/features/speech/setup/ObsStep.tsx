/*
 * Guides the streamer through adding the audio link to the streaming program, then confirms that
 * it plays. `stream.isHeard` alone decides which of the two is on screen, so the step moves on
 * without a click and falls back to the instructions if the source goes away. Wording follows two
 * facts: which program is in use, and whether the stream comes from a phone, in which case a
 * browser on this PC takes the program's place.
 */
import { Check } from 'lucide-react';
import { useEffect, useState } from 'react';
import { capitalize, streamAppById } from '#shared/streamApps/index.ts';
import { CopyButton, Notice } from '../../../components/controls/index.ts';
import { OtherPcNotice } from '../../../components/look/index.ts';
import { Collapse, SwapLabel } from '../../../components/motion/index.ts';
import { BoldText } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { keepVisible, SOURCE_URL, useIsPhone } from '../obsSource.ts';
import type { Stream } from './useStream.ts';

/**
 * How long the instructions wait, in milliseconds, before they offer help: 20 seconds.
 */
const HELP_AFTER_MS = 20_000;

/**
 * Also used in the summary of the last step. Whether a test was sent is kept in `stream` and not
 * in the button, so the text beside it in `ObsStep` can follow the same state.
 */
export function TestOnStream({ stream: { isSent, test } }: { stream: Stream }) {
  const { name: app } = useStreamAppWords();
  const sent = (
    <>
      <Check size={14} aria-hidden="true" />
      {t('Sent to {app}', { app })}
    </>
  );
  return (
    <button type="button" className="ui-btn-secondary" onClick={test}>
      <SwapLabel active={isSent ? 1 : 0} labels={[t('Play a test'), sent]} />
    </button>
  );
}

/**
 * The phone case is checked first because it holds whatever program is set. The double asterisks
 * are turned into bold by `BoldText`, and each text doubles as the React key of its line, so no
 * two in a list may be alike.
 */
function steps(id: string, isPhone: boolean) {
  if (isPhone) return [t('Open the link in a browser on this PC, and leave it open while you stream.')];
  if (id === 'obs') {
    return [
      t('In OBS, under Sources, click **+**, choose Browser and name it **TTS audio**.'),
      t('Paste the link into **URL**.'),
      t('Tick **Control audio via OBS** and click OK.'),
    ];
  }
  return [t(streamAppById(id).browser), t('Give the source its own audio.')];
}

function Instructions() {
  const { id, name: app } = useStreamAppWords();
  const isPhone = useIsPhone();
  const [isLate, setLate] = useState(false);
  useEffect(() => {
    // The third argument is what the timer passes on, so this calls `setLate(true)` when the time
    // is up.
    const timer = setTimeout(setLate, HELP_AFTER_MS, true);
    // If the source is heard sooner, the instructions are taken away and the timer with them.
    // Should they return later, they start over with the help hidden and a full wait.
    return () => clearTimeout(timer);
  }, []);
  return (
    <>
      {!isPhone && <OtherPcNotice />}
      <div className="sd-copy-field">
        <span className="sd-copy-value" data-mono translate="no">
          {SOURCE_URL}
        </span>
        <CopyButton value={SOURCE_URL} label={t('Copy link')} className="ui-btn ui-btn-sm" />
      </div>
      <ol className="sd-steps">
        {steps(id, isPhone).map(text => (
          <li key={text}>
            <span>
              <BoldText>{text}</BoldText>
            </span>
          </li>
        ))}
      </ol>
      {!isPhone && <p className="sd-hint">{keepVisible()}</p>}
      <div role="status">
        <p className="wizard-waiting">
          {t('Waiting for {app} to load the link. This step ticks itself.', {
            app: isPhone ? t('your browser') : app,
          })}
        </p>
        <Collapse show={isLate && !isPhone} gap={8}>
          <p className="sd-hint">
            {t(
              "Not showing up? Check {app} is open, the source is in the scene you're on, and its eye icon is on.",
              { app },
            )}
          </p>
        </Collapse>
      </div>
    </>
  );
}

export function ObsStep({ stream }: { stream: Stream }) {
  const { id, name: app } = useStreamAppWords();
  const isPhone = useIsPhone();
  // Comes after the hooks, since React needs the same hooks called on each render whichever branch
  // is drawn.
  if (!stream.isHeard) return <Instructions />;
  return (
    <>
      <Notice tone="success">
        {isPhone
          ? t('It plays in your browser on this PC.')
          : t('{app} is playing it. Viewers will hear read-aloud.', { app: capitalize(app) })}
      </Notice>
      {id === 'obs' && !isPhone && (
        <p className="sd-hint">
          {t(
            'To hear it in your headphones too: in the Audio Mixer, click the three dots on TTS audio, then Advanced Audio Properties, and set it to Monitor and Output.',
          )}
        </p>
      )}
      <div className="wizard-row">
        <TestOnStream stream={stream} />
        {stream.isSent && !isPhone && (
          <span className="sd-hint" role="status">
            {t("Watch the TTS audio bar move in {app}'s audio mixer.", { app })}
          </span>
        )}
      </div>
    </>
  );
}
