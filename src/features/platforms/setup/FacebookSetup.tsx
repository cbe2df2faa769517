/*
 * Draws the Facebook part of the Platforms dialog, from signing in to the state of the comment
 * reader and an optional Page link. The status in the panel chooses the view: checking, not
 * available, signed out or signed in. Signing in, disconnecting and saving a link each end with
 * askFacebook, which fetches the status again, so the view follows from the answer and not from a
 * local guess.
 */
import type { FacebookReaderStatus } from '#shared/contract/facebook.ts';
import { verbatim } from '#shared/msg.ts';
import { Field, SavedInput } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { DisconnectButton } from '../account/DisconnectButton.tsx';
import type { SetupProps } from '../panel.ts';
import { Press, SignedIn, StateLine, type Tone } from './parts.tsx';

/**
 * Pairs each state with a tone and a function for its sentence. As functions they translate at
 * drawing time and can use the status, such as the comment count or the reason in targetError. The
 * type demands an entry for each state but signed_out, which has to be sorted out before the
 * lookup.
 */
const STATES: Readonly<
  Record<
    Exclude<FacebookReaderStatus['state'], 'signed_out'>,
    [Tone, (status: FacebookReaderStatus) => string]
  >
> = {
  off: ['off', () => t('Off. Switch it on to show your Facebook comments.')],
  waiting: ['ready', () => t('Ready: starts when you go live')],
  looking: ['busy', () => t('Looking for your Facebook live…')],
  reading: [
    'good',
    ({ chats }) =>
      tp(chats, 'Reading your live: {count} comment so far', 'Reading your live: {count} comments so far'),
  ],
  not_found: [
    'warning',
    () => t("Can't find your Facebook live. Going live on a Page? Paste the Page's link below."),
  ],
  login_wall: ['warning', () => t("Facebook wants you to sign in again, so comments aren't coming in.")],
  bad_target: [
    'warning',
    ({ targetError }) =>
      targetError || t("That link can't be used. Paste your Page's address from your browser."),
  ],
};

export function FacebookSetup({ panel: { facebook: status, connections, askFacebook } }: SetupProps) {
  const { updateConnection } = useAppWindow();
  // No status means that no answer is there yet, which is not the same as signed out.
  if (!status) return <p className="sd-hint">{t('Checking Facebook…')}</p>;
  if (!status.available) return <p className="sd-hint">{t('Facebook works in the Sendaro desktop app.')}</p>;

  // Serves both the first sign-in and "Sign in again". It reads signedIn from the status of the
  // render that drew the button: false the first time, so the connection is switched on, and true
  // at a login wall, where the streamer's own choice of on or off is left alone.
  async function signIn() {
    try {
      await apiRequest('POST /api/facebook/auth/start');
      // Whoever connects it wants its comments.
      if (!status?.signedIn) await updateConnection('facebook', { enabled: true });
    } finally {
      // Runs after a failure too, so the dialog shows where the sign-in really stands. The error
      // itself still goes on to the caller.
      void askFacebook();
    }
  }

  // While the Facebook window is open the button stays, and only the hint below it changes.
  if (!status.signedIn) {
    return (
      <>
        <Press run={signIn}>{t('Sign in with Facebook')}</Press>
        <p className="sd-hint">
          {status.signingIn
            ? t("Finish signing in in the Facebook window. It closes by itself when you're done.")
            : t(
                "Opens a Facebook window. Sign in once and Sendaro shows the comments and Stars from your own live. It can't post or reply on Facebook.",
              )}
        </p>
      </>
    );
  }

  // The state can be signed_out even though signedIn is true; then the status line is left out, as
  // STATES has no entry for it.
  const state = status.state === 'signed_out' ? null : STATES[status.state];
  // A login wall still counts as signed in, so its extra button sits in this view next to
  // "Disconnect". Saving the Page link asks for the status only after the update has gone through,
  // so that a bad_target answer can show up for the new link and change the field's hint.
  return (
    <>
      <SignedIn label={t('Signed in to Facebook')} name="">
        <DisconnectButton
          label="Facebook"
          disconnect={() => apiRequest('POST /api/facebook/auth/disconnect')}
          onDone={askFacebook}
        />
      </SignedIn>
      {state && <StateLine tone={state[0]}>{state[1](status)}</StateLine>}
      {status.state === 'login_wall' && <Press run={signIn}>{t('Sign in again')}</Press>}
      <p className="sd-hint">
        {t('Sendaro reads Facebook best in English. If comments stay away, switch your Facebook to it.')}
      </p>
      <Field
        label={t('Page link (optional)')}
        hintInline={
          status.state === 'bad_target'
            ? t("Copy it from your Page's address bar, or leave it empty if you go live on your own profile.")
            : t('Leave it empty if you go live on your own profile. Stars show up as tips.')
        }
      >
        <SavedInput
          value={connections.facebook.target}
          placeholder={verbatim('facebook.com/YourPage')}
          onSave={target => updateConnection('facebook', { target }).then(askFacebook)}
        />
      </Field>
    </>
  );
}
