/*
 * Runs the Twitch sign-in, which takes place in the browser while this window waits.
 * `useTwitchSignIn` keeps the state, and whoever calls it passes the result to `TwitchStep`, which
 * shows either the waiting view or the reason it ended. Starting sets the state to waiting, and a
 * frame from the app or a failed request moves it on. Cancelling only returns the state to idle.
 */
import { useEffect, useState } from 'react';
import { LogoMark } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { useFrame } from '../../../live/index.tsx';
import { postJson } from '../../../services/api.ts';
import { useSetupChecklist } from '../checklist.tsx';
import { SetupProblemBox } from '../StepRow.tsx';

const LONG_MS = 45_000;

/** The sign-in goes on in the browser, and the window hears how it ends. */
export function useTwitchSignIn() {
  const { touch } = useSetupChecklist();
  // "declined" and "failed" come as the reason in a frame, "unstarted" from a request that didn't
  // get going. Success has no state of its own here.
  const [state, setState] = useState<'idle' | 'waiting' | 'declined' | 'failed' | 'unstarted'>('idle');
  const [error, setError] = useState('');
  useFrame('twitchAuthDeclined', ({ flow, reason }) => {
    // Counts only for the user's own sign-in and only while waiting. After a cancel the state is
    // idle, so a late refusal doesn't bring up a problem box.
    if (flow === 'user' && state === 'waiting') setState(reason);
  });
  return {
    state,
    error,
    async start() {
      touch();
      // Set before the request goes out, because the frame handler ignores refusals in any other
      // state.
      setState('waiting');
      const answer = await postJson('POST /api/twitch/auth/start');
      // An answer without an error, or with an empty one, means the sign-in has begun, and the
      // state stays at waiting. No answer at all counts as a failure and gets its own sentence
      // below.
      if (answer && !('error' in answer && answer.error)) return;
      setError(
        answer && 'error' in answer
          ? String(answer.error)
          : t('The app did not answer. Check that it is still running, then try again.'),
      );
      setState('unstarted');
    },
    cancel: () => setState('idle'),
  };
}
/**
 * Derived from the hook, so the props of the components below follow whatever it returns.
 */
type TwitchSignIn = ReturnType<typeof useTwitchSignIn>;

function Waiting({ start, cancel }: Pick<TwitchSignIn, 'start' | 'cancel'>) {
  const [isLong, setLong] = useState(false);
  // Runs once per mount. "Open Twitch again" leaves the state at waiting, so this view stays
  // mounted and the reminder with its link remains visible.
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), LONG_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div className="begin-waiting" role="status">
      <LogoMark size={28} />
      <div>
        <b>{t('Finish signing in to Twitch in your browser')}</b>
        <p className="sd-hint">
          {t('Twitch has opened there. Press Authorize, and this step ticks itself.')}
        </p>
        {isLong && (
          <p className="sd-hint">
            {t('Still waiting. If the browser tab was closed, nothing was changed.')}{' '}
            <button type="button" className="sd-link" onClick={start}>
              {t('Open Twitch again')}
            </button>
          </p>
        )}
      </div>
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={cancel}>
        {t('Cancel')}
      </button>
    </div>
  );
}

/**
 * Both buttons of the problem box use the hook's own functions: trying again goes back to the
 * waiting view, and using another platform sets the state to idle.
 */
export function TwitchStep({ signIn: { state, error, start, cancel } }: { signIn: TwitchSignIn }) {
  if (state === 'waiting') return <Waiting start={start} cancel={cancel} />;
  // Waiting has returned above, so the four states left each have an entry and the lookup can't
  // miss. Idle has no words, as nothing went wrong there.
  const words = {
    declined: [
      t("Twitch wasn't connected"),
      t(
        'You chose not to allow access on Twitch, so nothing changed. To show your Twitch chat, try again and press Authorize.',
      ),
    ],
    failed: [t("Twitch didn't finish signing in"), t('Nothing changed, so it is safe to try again.')],
    unstarted: [
      t("Twitch sign-in didn't start"),
      t('{error} Nothing was changed, so it is safe to try again.', { error }),
    ],
    idle: ['', ''],
  }[state];
  return (
    <SetupProblemBox
      title={words[0]!}
      buttons={
        <>
          <button type="button" className="ui-btn" onClick={start}>
            {t('Try Twitch again')}
          </button>
          <button type="button" className="ui-btn-ghost" onClick={cancel}>
            {t('Use another platform')}
          </button>
        </>
      }
    >
      <p>{words[1]}</p>
    </SetupProblemBox>
  );
}
