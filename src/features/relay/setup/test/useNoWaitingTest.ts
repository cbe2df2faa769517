import { useEffect } from 'react';
import { t } from '../../../../i18n/index.ts';
import { useLatest } from '../../../../services/useLatest.ts';
import type { RelayState } from '../../state/useRelay.ts';

/** For the step that goes live: a test that still waits would keep the next stream from everybody. */
export function useNoWaitingTest(relay: RelayState) {
  const latest = useLatest(relay);
  const isWaiting = relay.status?.obsCheck?.state === 'waiting';
  useEffect(() => {
    if (!isWaiting) return;
    void latest.current.act('POST /api/relay/obs-check/stop', {
      body: { goLive: false },
      failMessage: t("The check didn't stop"),
    });
  }, [isWaiting]);
}
