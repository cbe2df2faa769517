/*
 * Draws the button that ends a private test and takes the stream live. A click posts to the stop
 * route of the check with goLive set, through the relay's own act. The parent hands in the places
 * to name and the reason that holds it back, while only the busy flag is kept here.
 */
import { useState } from 'react';
import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { t } from '../../../../i18n/index.ts';
import type { RelayState } from '../../state/useRelay.ts';
import { listPlaces } from './places.ts';

interface GoLiveButtonProps {
  relay: RelayState;
  /** Those that get the stream. */
  places: readonly RelayDestinationStatus[];
  /** Why it can't go live, or "". */
  why?: string;
}

/** Lets the platforms have what was a private test until now. */
export function GoLiveButton({ relay, places, why = '' }: GoLiveButtonProps) {
  const [isBusy, setBusy] = useState(false);
  async function goLive() {
    // Set before the request is awaited, so that the disabled button takes no second click while
    // the first is under way.
    setBusy(true);
    await relay.act('POST /api/relay/obs-check/stop', {
      body: { goLive: true },
      failMessage: t("Couldn't go live"),
    });
    setBusy(false);
  }
  return (
    <button
      type="button"
      className="ui-btn relay-wide"
      disabled={isBusy || !relay.settings.enabled || why !== ''}
      title={why || undefined}
      onClick={goLive}
    >
      {isBusy
        ? t('Going live…')
        : places.length > 0
          ? t('Go live on {list}', { list: listPlaces(places) })
          : t('Go live')}
    </button>
  );
}
