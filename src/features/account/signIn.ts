import { useEffect, useRef, useState } from 'react';
import type { CloudStatus } from '#shared/contract/cloud.ts';
import type { Answer } from '#shared/contract/index.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { useLatest } from '../../services/useLatest.ts';

const POLL_MS = 2000;

/** A sign-in that the streamer finishes in the browser. */
export type BrowserSignIn = Pick<
  Extract<Answer<'POST /api/relay/cloud/link/start'>, { ok: true }>,
  'code' | 'url' | 'oneClick'
>;

/** What came with a sign-in: the account, and which relay the settings send from. */
export type OnSignedIn = (link: CloudStatus, answer: { where: 'pc' | 'cloud' }) => void;

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/;

/** What the form still lacks; empty when it can be sent. */
export function formProblem(address: string, email: string, password: string): string {
  if (!address.trim()) return t("Add the cloud's address.");
  if (!email.trim()) return t('Add your email.');
  if (!EMAIL.test(email.trim())) return t("That doesn't look like an email address.");
  return password ? '' : t('Add your password.');
}

/** Signs the app in to the streamer's account, by password or in the browser. */
export function useSignIn(onSignedIn: OnSignedIn) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [waiting, setWaiting] = useState<BrowserSignIn | null>(null);
  const [isReconnecting, setReconnecting] = useState(false);
  const done = useLatest(onSignedIn);
  const isHere = useRef(true);
  useEffect(() => {
    isHere.current = true;
    return () => {
      isHere.current = false;
    };
  }, []);

  useEffect(() => {
    if (!waiting) return;
    let timer: ReturnType<typeof setTimeout>;
    let isOver = false;
    function end(reason = '') {
      isOver = true;
      setWaiting(null);
      setReconnecting(false);
      setError(reason);
    }
    async function poll() {
      try {
        const answer = await apiRequest('POST /api/relay/cloud/link/poll');
        if (isOver) return;
        if (!answer.done) {
          setReconnecting(answer.retrying === true);
          timer = setTimeout(poll, POLL_MS);
          return;
        }
        end();
        done.current(answer.cloud, answer);
      } catch (failure) {
        if (!isOver) end((failure as Error).message);
      }
    }
    timer = setTimeout(poll, POLL_MS);
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [waiting]);

  /** One request at a time. Answers whether it went well. */
  async function run(request: () => Promise<void>) {
    if (isBusy) return false;
    setBusy(true);
    setError('');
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
    error,
    forgetError: () => setError(''),
    waiting,
    isReconnecting,
    withPassword: (url: string, email: string, password: string) =>
      run(async () => {
        const body = { url: url.trim(), email: email.trim(), password };
        const answer = await apiRequest('POST /api/relay/cloud/signin', { body });
        if (isHere.current) done.current(answer.cloud, answer);
      }),
    inBrowser: (url: string) =>
      run(async () => {
        setWaiting(await apiRequest('POST /api/relay/cloud/link/start', { body: { url: url.trim() } }));
      }),
    cancel() {
      setWaiting(null);
      setReconnecting(false);
      // Its code runs out by itself.
      apiRequest('POST /api/relay/cloud/link/cancel').catch(() => {});
    },
  };
}
