/*
 * Lets the streamer send a sample chat message and confirm having seen it. `useTestMessage` does
 * the sending, unlocking and locking, while this component turns its flags into a button label and
 * a sentence. While on air no test is offered at all. Finishing locks the tests again and marks
 * the step as done.
 */
import { useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { useSetupChecklist } from '../checklist.tsx';
import type { SetupPlatform } from '../platforms.ts';
import { useTestMessage } from './useTestMessage.ts';

interface TestMessageStepProps {
  /** Of the streaming program. */
  app: string;
  isPhone: boolean;
  hasOverlay: boolean;
  usable: readonly SetupPlatform[];
  /**
   * The hook remembers this count when sending and takes a higher one as the arrival: 12 before
   * and 13 now means the line has come.
   */
  lines: number;
  isOnAir: boolean;
}

/** The streamer sees a line arrive: a made-up one, or on a live stream the next real one. */
export function TestMessageStep(props: TestMessageStepProps) {
  const { app, isPhone, hasOverlay, usable, lines, isOnAir } = props;
  const { markTested, skip } = useSetupChecklist();
  // Has to run before the on-air return below. React needs the same hooks on each render, and the
  // hook itself locks the tests again when the stream goes live.
  const test = useTestMessage({ usable, lines, isOnAir });
  const { isLocked, isSending, isBlocked, hasArrived } = test;
  /** An overlay that came later has missed it. */
  const [wasInOverlay, setInOverlay] = useState(false);

  if (isOnAir) {
    return (
      <p>
        {t(
          'You are live right now, so test messages stay locked: nothing fake should go on stream. The next real chat message finishes this step by itself.',
        )}
      </p>
    );
  }

  // Locking comes first, so tests that were unlocked for this step don't stay open once it is
  // marked as done.
  function finish() {
    test.finish();
    markTested();
    // What is left stays in the Setup pill.
    if (!hasOverlay) skip();
  }

  // Sending outranks arrival, because the line can show up in the chat before the request has been
  // answered.
  function label() {
    if (isSending) return t('Sending');
    if (hasArrived) return t('Send another');
    return isLocked ? t('Unlock tests and send one') : t('Send a test message');
  }

  // Arrival outranks a block, so a line that is visibly there is never reported as blocked.
  function told() {
    if (hasArrived) {
      // With an overlay added after sending, `hasOverlay` is true but `wasInOverlay` false. The
      // line never reached that overlay, so only the chat preview is named.
      if (isPhone || (hasOverlay && !wasInOverlay)) return t('Sent. It is in the chat preview.');
      return hasOverlay
        ? t('Sent. It is in the chat preview, and on your {app} preview too.', { app })
        : t('Sent. It is in the chat preview. It will also show in {app} once the overlay is added.', {
            app,
          });
    }
    if (isBlocked) {
      return t(
        'The test message was blocked. Check that tests are unlocked (the Tests locked pill at the top), then try again.',
      );
    }
    return isLocked
      ? t(
          'Tests are locked, so nothing fake goes on stream. You are not live, so we will unlock them for this test and lock them again when you finish.',
        )
      : t('Sends one sample message through the app, exactly the way a real one arrives.');
  }

  return (
    <>
      <div className="sd-line">
        <button
          type="button"
          className={hasArrived ? 'ui-btn-secondary' : 'ui-btn'}
          disabled={isSending}
          onClick={() => {
            // Records whether the overlay was there at the moment of the click, as `hasOverlay`
            // may change before the answer is shown.
            setInOverlay(hasOverlay);
            void test.send();
          }}
        >
          {label()}
        </button>
        {hasArrived && (
          <button type="button" className="ui-btn" onClick={finish}>
            {t("It's there, finish")}
          </button>
        )}
      </div>
      <p
        className={isBlocked && !hasArrived ? 'begin-error' : 'sd-hint'}
        role={isBlocked ? 'alert' : 'status'}
      >
        {told()}
      </p>
    </>
  );
}
