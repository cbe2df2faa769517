import { useEffect } from 'react';
import type { RelaySettings } from '#shared/contract/cloudRelay.ts';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { t } from '../../../i18n/index.ts';
import { useKeptAnswer } from '../../../services/useAnswer.ts';
import { hideReminder } from './hideReminder.ts';
import type { RelayState } from './useRelay.ts';

/** Another text means that the check before going live may have something else to say. */
function checkedState(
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

/** A burst of changes costs one question. */
const SETTLED_MS = 250;

/** The check before going live, asked for again whenever it may have something else to say. */
export function useReadiness(relay: RelayState) {
  const { value, error, isAsking, ask } = useKeptAnswer(relay.readiness);
  const state = checkedState(relay.settings, relay.status);

  useEffect(() => {
    if (!state) return;
    const timer = setTimeout(ask, SETTLED_MS);
    return () => clearTimeout(timer);
  }, [state, ask]);

  /** What one of its buttons does; what leads elsewhere is the page's. */
  async function run(action: string) {
    if (action === 'enable') await relay.setRelay({ enabled: true });
    else if (action === 'show-hidden') await relay.setRelay({ hiddenChecks: [] });
    else if (action.startsWith('hide:')) {
      // The check is older than what was hidden a moment ago.
      await hideReminder(relay, action.slice('hide:'.length), value?.hidden);
    } else if (action === 'point-obs') {
      await relay.act('POST /api/relay/obs/point', { failMessage: t("OBS wasn't switched to the relay") });
    }
    void ask();
  }
  return {
    /** Never an old answer beside a new failure. */
    check: error ? null : value,
    error: error?.message ?? '',
    isChecking: isAsking,
    recheck: ask,
    run,
  };
}
