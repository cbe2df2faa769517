import { useState } from 'react';
import { t } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';

/** Lets the platforms have what was a private test until now. */
export function useGoLive(relay: RelayState) {
  const [isBusy, setBusy] = useState(false);
  async function goLive() {
    setBusy(true);
    await relay.act('POST /api/relay/obs-check/stop', {
      body: { goLive: true },
      failMessage: t("Couldn't go live"),
    });
    setBusy(false);
  }
  return { isBusy, goLive: () => void goLive() };
}
