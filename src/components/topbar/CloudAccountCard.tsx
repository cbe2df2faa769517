/*
 * Shows the sign-in form while signed out, and a card with a sign-out button while signed in.
 * Signing out takes two clicks: the first swaps the button for a warning, the second calls the
 * signOut it was given. The card doesn't change the account itself; after a success it calls
 * onSignedOut, and the account passed in afterwards decides which side is drawn.
 */
import { type ReactNode, useState } from 'react';
import { t } from '../../i18n/index.ts';
import { Notice, SectionCard } from '../controls/index.ts';

interface CloudAccountCardProps {
  account: { cloudSignedIn: boolean; cloudEmail?: string };
  /** False when the service refused, or can't be reached. */
  signOut: () => Promise<boolean>;
  /** Reads the account anew. */
  onSignedOut: () => void;
  /** What signs in. */
  form: ReactNode;
}

/** Whether the app is signed in to the service, with the way out. Other cards scroll to it by its id. */
export function CloudAccountCard({ account, signOut, onSignedOut, form }: CloudAccountCardProps) {
  // Empty shows the plain button; the other three show the warning. Only "busy" disables its
  // buttons, so after "failed" one can try again or cancel.
  const [step, setStep] = useState<'' | 'asked' | 'busy' | 'failed'>('');
  // Stays below useState, since hooks must run on every render. The wrapper has the same id on
  // both sides, so scrolling to it works signed in or out.
  if (!account.cloudSignedIn) return <div id="sendaro-account">{form}</div>;

  async function leave() {
    setStep('busy');
    // A rejected call counts the same as a refusal, so the card can't stay stuck on "busy".
    const done = await signOut().catch(() => false);
    // Success goes back to the plain button, because this state outlives the switch to the form
    // and would otherwise greet the next sign-in with the warning.
    setStep(done ? '' : 'failed');
    if (done) onSignedOut();
  }

  const email = account.cloudEmail;
  return (
    <div id="sendaro-account">
      <SectionCard
        title={t('Sendaro account')}
        hintInline={email ? t('Signed in as {email}.', { email }) : t('Signed in.')}
      >
        {step === '' ? (
          <button type="button" className="ui-btn-secondary" onClick={() => setStep('asked')}>
            {t('Sign out')}
          </button>
        ) : (
          <Notice
            tone="warning"
            action={
              <>
                <button
                  type="button"
                  className="ui-btn-danger ui-btn-sm"
                  disabled={step === 'busy'}
                  onClick={leave}
                >
                  {step === 'busy' ? t('Signing out…') : t('Sign out')}
                </button>
                <button
                  type="button"
                  className="ui-btn-secondary ui-btn-sm"
                  disabled={step === 'busy'}
                  onClick={() => setStep('')}
                >
                  {t('Cancel')}
                </button>
              </>
            }
          >
            {t(
              'Sign out of this app? Going live from the cloud and your account pages stop working here until you sign in again.',
            )}
            {step === 'failed' && <p role="alert">{t("Couldn't sign out. Try again.")}</p>}
          </Notice>
        )}
      </SectionCard>
    </div>
  );
}
