/*
 * Turns the relay's protection fields into a notice with a short label for the pill and a full
 * text for the card. It reads the status only, so the caller has to check that protection is
 * switched on.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { t } from '../../../i18n/index.ts';

interface ProtectionNotice {
  tone: 'info' | 'danger';
  /** For the badge. */
  short: string;
  text: string;
}
type Told = Partial<Pick<FullRelayStatus, 'protectionPending' | 'protectionError' | 'protectionApplied'>>;

/** Why disconnect protection doesn't protect yet, although it is switched on; null when it does. */
export function protectionNotice(status: Told | null): ProtectionNotice | null {
  if (!status) return null;
  const { protectionPending, protectionError, protectionApplied } = status;
  // Failure comes before pending. Only an explicit false counts: an undefined `protectionApplied`
  // is no sign of failure.
  if (protectionError || protectionApplied === false) {
    return {
      tone: 'danger',
      short: t('Not working'),
      text: protectionError
        ? t('Disconnect protection could not be switched on: {error}', { error: protectionError })
        : t('Disconnect protection could not be switched on. Turn it off and on to try again.'),
    };
  }
  if (!protectionPending) return null;
  return {
    tone: 'info',
    short: t('Starts next stream'),
    text: t('Turned on during a stream: it starts protecting from your next stream.'),
  };
}
