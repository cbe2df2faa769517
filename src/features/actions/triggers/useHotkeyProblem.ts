/*
 * Asks the app twice after a change which shortcuts failed, and turns the reason for this one into
 * a sentence. The effect keeps the bare reason in state, and the text is chosen while drawing.
 */
import { useEffect, useState } from 'react';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { isMac } from '../../../services/system.ts';

/** A changed shortcut is registered once the settings are saved. */
const LOOK_AFTER_MS = [400, 2500];

/** Why the shortcut doesn't work right now; empty when it does, or when nobody knows. */
export function useHotkeyProblem(hotkey: string): string {
  const [reason, setReason] = useState('');

  useEffect(() => {
    setReason('');
    const wanted = hotkey.trim();
    if (!wanted) return;
    // Clearing the timers can't stop a request that is already under way, so this flag drops its
    // late answer.
    let isCurrent = true;
    async function look() {
      const status = await apiRequest('GET /api/hotkeys/status').catch(() => null);
      if (!status || !isCurrent) return;
      // The comparison is exact. A second look that no longer finds the shortcut among the failed
      // ones clears the reason of the first.
      setReason(status.failed.find(({ accelerator }) => accelerator === wanted)?.reason ?? '');
    }
    const timers = LOOK_AFTER_MS.map(ms => setTimeout(look, ms));
    return () => {
      isCurrent = false;
      for (const timer of timers) clearTimeout(timer);
    };
  }, [hotkey]);

  if (!reason) return '';
  if (reason === 'invalid') {
    return t('Not active: this is not a shortcut the app can register. Record it again.');
  }
  return isMac
    ? t('Not active: macOS or another app already uses this shortcut. Record a different one.')
    : t('Not active: Windows or another app already uses this shortcut. Record a different one.');
}
