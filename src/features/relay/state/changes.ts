import type { RelaySettings } from '#shared/contract/cloudRelay.ts';
import type { FullRelayStatus } from '#shared/contract/relay.ts';

/** Another text means that the check before going live may have something else to say. */
export function checkedState(
  { enabled, obsMode, protection }: Pick<RelaySettings, 'enabled' | 'obsMode' | 'protection'>,
  status: FullRelayStatus | null,
): string {
  if (!status) return '';
  const { destinations, brb, refused, tools } = status;
  // The cloud knows nothing of scripts in OBS.
  const { running: scriptRuns, error: scriptError } = status.obsScript ?? {};
  return JSON.stringify([
    ...[enabled, obsMode, protection],
    // Not their states: those change all the time while live.
    destinations.map(({ id, enabled: isOn, keyConfigured, platform }) => [id, isOn, keyConfigured, platform]),
    ...[status.obsPointed, status.obsOpen, status.running, status.error, status.toolsPresent],
    ...[brb.job?.state, brb.ready, status.protectionSuspended, status.protectionPending],
    ...[status.protectionError, scriptRuns, scriptError, refused?.why, refused?.at, tools?.state],
  ]);
}
