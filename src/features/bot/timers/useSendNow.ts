/*
 * Sends one timer at once and holds the outcome for a few seconds, so that the card can show it.
 * send runs the whole course: it marks the start, waits for post and sets a timeout that clears
 * the outcome.
 */
import { useEffect, useRef, useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { type ApiError, apiRequest } from '../../../services/api.ts';
import { useBotEdits } from '../useBot.ts';

const SHOW_SENT_MS = 4000;
const SHOW_FAILED_MS = 10_000;

type Result = 'sending' | 'sent' | { error: string } | null;

/** Posts a timer right now, and tells for a while what came of it. */
export function useSendNow(id: string) {
  const { saved } = useBotEdits();
  const [result, setResult] = useState<Result>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A card may go away while an outcome is showing; its timeout goes with it.
  useEffect(() => () => clearTimeout(timer.current), []);

  async function post(): Promise<Result> {
    const notSent = t('Not sent. Try again in a moment.');
    // What is posted is the saved timer.
    if (!(await saved())) return { error: notSent };
    try {
      const { ok, error } = await apiRequest('POST /api/bot/timers/fire', { body: { id } });
      return ok ? 'sent' : { error: error || notSent };
    } catch (failure) {
      // Without a status there was no answer at all, so the text says so in place of the error's
      // own message.
      const { status, message } = failure as ApiError;
      return { error: status ? message : t("Not sent: the app didn't answer. Try again in a moment.") };
    }
  }

  async function send() {
    // A timeout left from the last send would otherwise clear the new "sending" and free the
    // button too early.
    clearTimeout(timer.current);
    setResult('sending');
    const done = await post();
    setResult(done);
    timer.current = setTimeout(() => setResult(null), done === 'sent' ? SHOW_SENT_MS : SHOW_FAILED_MS);
  }
  return { result, send };
}
