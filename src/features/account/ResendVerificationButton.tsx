/*
 * A link button that asks the site to send the verification email again. It moves from ready to
 * sending to sent.
 */
import { useState } from 'react';
import { t } from '../../i18n/index.ts';
import { sitePost } from '../../services/siteApi.ts';
import { toast } from '../../services/toast.ts';

/** For an e-mail address that its owner hasn't confirmed yet. */
export function ResendVerificationButton() {
  const [step, setStep] = useState<'ready' | 'sending' | 'sent'>('ready');
  // Sent is final: the text replaces the button until the component mounts anew.
  if (step === 'sent') return <span role="status">{t('Sent: check your inbox.')}</span>;

  async function send() {
    setStep('sending');
    try {
      await sitePost('/api/account/verify-email');
      setStep('sent');
    } catch (error) {
      toast.error(t("The email wasn't sent: {reason}", { reason: (error as Error).message }));
      // After a failure the button is enabled again for another try.
      setStep('ready');
    }
  }
  return (
    <button type="button" className="sd-link" disabled={step === 'sending'} onClick={send}>
      {step === 'sending' ? t('Sending…') : t('Send the link again')}
    </button>
  );
}
