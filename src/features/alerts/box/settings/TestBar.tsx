/*
 * Two buttons try the alert: one sends a sample event through the app, the other plays the sound
 * by itself. A send awaits the save first and goes on only when that answers true, so a failed
 * save injects nothing. Meanwhile isSent keeps the first button disabled.
 */
import { useRef, useState } from 'react';
import type { AlertVariant } from '#shared/settings/alertBox.ts';
import { TryBar } from '../../../../components/testMode/index.ts';
import { t } from '../../../../i18n/index.ts';
import { apiPostWithToast } from '../../../../services/api.ts';
import { sayAgain } from '../../../../services/say.ts';
import { TrySound } from './TrySound.tsx';
import { sampleEvent, type TestChoice } from './testAlert.ts';

/** A double click sends one alert. */
const DOUBLE_CLICK_MS = 250;
const SENT_MS = 350;

interface TestBarProps {
  choice: TestChoice;
  rule: AlertVariant | undefined;
  /** Sends what waits to be saved: the overlay alerts by the stored settings. */
  saved: () => Promise<boolean>;
}

/** Tries the alert out. */
export function TestBar({ choice, rule, saved }: TestBarProps) {
  const [isSent, setSent] = useState(false);
  // Minus infinity makes the gap before the first click infinite, so that click is never dropped
  // as a double.
  const clickedAt = useRef(Number.NEGATIVE_INFINITY);

  async function send() {
    const now = performance.now();
    const isDouble = now - clickedAt.current < DOUBLE_CLICK_MS;
    // Dropped clicks move the time too: of clicks at 1000, 1200 and 1400 ms, only the first is
    // sent.
    clickedAt.current = now;
    if (isDouble) return;
    setSent(true);
    const answer =
      (await saved()) &&
      (await apiPostWithToast('POST /api/chat/inject', {
        query: { asTest: '1' },
        body: { message: sampleEvent(choice, rule) },
        failMessage: t('Could not send the test alert'),
      }));
    if (answer) sayAgain(t('Sent'));
    // After a failure the wait is 0, so the button can be pressed again at once.
    setTimeout(setSent, answer ? SENT_MS : 0, false);
  }

  return (
    <TryBar>
      <button type="button" className="ui-btn" disabled={isSent} onClick={send}>
        {isSent ? t('Sent') : rule ? t('Test selected alert') : t('Test alert')}
      </button>
      <TrySound>{t('Test sound')}</TrySound>
    </TryBar>
  );
}
