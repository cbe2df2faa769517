/*
 * Hands out the overlay link with instructions for the chosen streaming app, then follows up on
 * whether the overlay has loaded. Copying the link raises a counter, the counter starts a timer,
 * and the timer swaps the waiting line for a list of likely causes. Where overlays can't be
 * detected, a button lets the streamer confirm by hand instead. The app chosen in the relay
 * settings decides both the instructions and the causes.
 */
import { Check } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { CopyButton, StatusPill } from '../../../components/controls/index.ts';
import { OtherPcNotice } from '../../../components/look/index.ts';
import { BoldText, fillSlots } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { PC_ORIGIN } from '../../../services/address.ts';
import { CHAT_ADDRESS } from '../../chat/index.ts';
import { useSetupChecklist } from '../checklist.tsx';
import { SetupProblemBox } from '../StepRow.tsx';

/**
 * The problem titles say "after a minute" in words, so this value and those sentences have to
 * change together.
 */
const SLOW_MS = 60_000;

/** What the streamer clicks or types, as it stands on the screen. */
const KeyCap = ({ children }: { children: string }) => (
  <span className="sd-click" translate="no">
    {children}
  </span>
);
/**
 * Shared by both sets of instructions, so the size can't differ between OBS and the other apps.
 */
const SIZE = <KeyCap>{verbatim('1920 x 1080')}</KeyCap>;

function Instructions() {
  // `browser` falls back to an empty string, so `t` gets a string even for an app that has none.
  const { id, browser = '' } = streamAppById(useSetting('relay').ingestApp);
  // Every app but OBS gets a single sentence, built from its own `browser` text and the shared
  // size.
  if (id !== 'obs') {
    return (
      <p>
        <BoldText>{t(browser)}</BoldText> {fillSlots(t('Set its size to {size}.'), { size: SIZE })}
      </p>
    );
  }
  // Each slot name has to match the placeholder in its sentence: `plus` fills {plus} with a key
  // cap. The translated sentence is also the list key, so no two steps may read the same.
  const steps: [string, Record<string, ReactNode>][] = [
    [t('In OBS, under Sources, click {plus} and choose Browser.'), { plus: <KeyCap>+</KeyCap> }],
    [t('Paste the link into {field}.'), { field: <KeyCap>{verbatim('URL')}</KeyCap> }],
    [t('Set the size to {size} and click OK.'), { size: SIZE }],
  ];
  return (
    <ol className="sd-steps">
      {steps.map(([sentence, slots]) => (
        <li key={sentence}>{fillSlots(sentence, slots)}</li>
      ))}
    </ol>
  );
}

/** Why a link that was pasted may still show nothing. */
function useCauses(): { title: string; causes: string[] } {
  const { id, short } = streamAppById(useSetting('relay').ingestApp);
  const app = t(short);
  if (id === 'obs') {
    return {
      title: t("{app} hasn't loaded it after a minute", { app }),
      causes: [
        t('In the Browser source, "Local file" must be unticked and the link pasted into URL.'),
        t('The source may be hidden. Click the eye next to it in the Sources list.'),
        t("OBS has to run on this same PC. The link doesn't work from another computer."),
      ],
    };
  }
  // The entry "other" stands for no particular app, so its title and last cause use wording
  // without a name.
  const isNamed = id !== 'other';
  return {
    title: isNamed
      ? t("{app} hasn't loaded it after a minute", { app })
      : t("Your streaming app hasn't loaded it after a minute"),
    causes: [
      t("Check the whole link was pasted as the source's address (web page / URL, not a local file)."),
      t('The source or layer may be hidden, or not in the scene that is showing.'),
      isNamed
        ? t("{app} has to run on this same PC. The link doesn't work from another computer.", { app })
        : t("Your app has to run on this same PC. The link doesn't work from another computer."),
    ],
  };
}

/** One link, pasted once. The step ticks itself as soon as the streaming program shows the overlay. */
export function OverlayStep({ app, onDefer }: { app: string; onDefer: () => void }) {
  const { overlays, markOverlaySeen } = useSetupChecklist();
  /** Rises with each wait, which begins with the copying. */
  const [waits, setWaits] = useState(0);
  // Turns true only through the timer, and each new wait sets it back.
  const [isSlow, setSlow] = useState(false);
  const { title, causes } = useCauses();
  useEffect(() => {
    // Zero means the link hasn't been copied yet. No timer runs then, so somebody still reading
    // the instructions isn't told that something is slow.
    if (waits === 0) return;
    setSlow(false);
    // The cleanup drops the earlier timer whenever a new wait begins. With a copy at 0 seconds and
    // another at 40, the causes appear at 100 seconds and not at 60.
    const timer = setTimeout(() => setSlow(true), SLOW_MS);
    return () => clearTimeout(timer);
  }, [waits]);

  // The link on screen and the one the button copies are the same string.
  const address = PC_ORIGIN + CHAT_ADDRESS;
  // A counter and not a flag, because "Check again" has to restart the effect while a wait has
  // already been counted. Setting a flag to true a second time would change nothing, and the timer
  // wouldn't start.
  const wait = () => setWaits(times => times + 1);
  // Built once and placed in all three endings below, so the step can be put off whichever one is
  // showing.
  const later = (
    <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onDefer}>
      {t('Do this later')}
    </button>
  );
  // Support is checked before slowness: without detection, a finished timer says nothing about the
  // overlay, so the manual button stays even after a minute.
  return (
    <>
      <OtherPcNotice />
      <div className="begin-link">
        <code translate="no">{address}</code>
        <CopyButton className="ui-btn" value={address} label={t('Copy link')} onCopied={wait} />
      </div>
      <Instructions />
      {!overlays.supported ? (
        <>
          <p className="sd-hint">
            {t(
              "This version can't see {app} until the app has been restarted once, so tell us when it is in.",
              { app },
            )}
          </p>
          <div className="sd-line">
            <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={markOverlaySeen}>
              <Check size={14} aria-hidden="true" />
              {t("I've added it")}
            </button>
            {later}
          </div>
        </>
      ) : isSlow ? (
        <SetupProblemBox
          title={title}
          buttons={
            <>
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={wait}>
                {t('Check again')}
              </button>
              {later}
            </>
          }
        >
          <ul className="begin-causes">
            {causes.map(cause => (
              <li key={cause}>{cause}</li>
            ))}
          </ul>
        </SetupProblemBox>
      ) : (
        <div className="sd-line" role="status">
          {waits > 0 ? (
            <StatusPill tone="accent">{t('Waiting for {app} to load the overlay', { app })}</StatusPill>
          ) : (
            <span className="sd-hint">
              {t('We watch for the overlay and tick this step the moment {app} loads it.', { app })}
            </span>
          )}
          {later}
        </div>
      )}
    </>
  );
}
