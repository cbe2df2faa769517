import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { t } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';

/** Why the clip can't be changed right now; "" when it can. A plain screen needs no programs. */
export function brbBlockedReason(
  { status, upload, isBusy }: Pick<RelayState, 'upload' | 'isBusy'> & { status: FullRelayStatus | null },
  needsTools = true,
): string {
  if (!status) return t('Connecting to the relay…');
  if (upload?.state === 'uploading') return t('A clip is being sent. Wait for it to finish.');
  if (status.brb.job?.state === 'converting') return t('A clip is being made ready. Wait for it to finish.');
  if (isBusy) return t('One moment…');
  return needsTools && !status.toolsPresent ? t("The streaming tools aren't ready yet.") : '';
}
