import { useState } from 'react';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { startBrowserSignIn, useBrowserSignIn } from './browserSignIn.ts';
import { takeCloudLink } from './cloudLink.ts';

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/;

/** What the form still lacks; empty when it can be sent. */
export function formProblem(address: string, email: string, password: string): string {
  if (!address.trim()) return t("Add the cloud's address.");
  if (!email.trim()) return t('Add your email.');
  if (!EMAIL.test(email.trim())) return t("That doesn't look like an email address.");
  return password ? '' : t('Add your password.');
}

/** Signs the app in to the streamer's account, by password or in the browser. */
export function useSignIn() {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const browser = useBrowserSignIn();

  function forgetError() {
    setError('');
    if (browser.error) browser.forgetError();
  }

  /** One request at a time. Answers whether it went well. */
  async function run(request: () => Promise<void>) {
    if (isBusy) return false;
    setBusy(true);
    forgetError();
    try {
      await request();
      return true;
    } catch (failure) {
      setError((failure as Error).message);
      return false;
    } finally {
      setBusy(false);
    }
  }

  return {
    isBusy,
    error: error || browser.error,
    forgetError,
    waiting: browser.waiting,
    withPassword: (url: string, email: string, password: string) =>
      run(async () => {
        const body = { url: url.trim(), email: email.trim(), password };
        takeCloudLink((await apiRequest('POST /api/relay/cloud/signin', { body })).cloud);
      }),
    inBrowser: (url: string) => run(() => startBrowserSignIn(url.trim())),
  };
}
