import { Notice } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { OffNotice } from '../../OffNotice.tsx';
import type { RelayState } from '../../state/useRelay.ts';
import { listPlaces, receivingPlaces } from './places.ts';

/** Why the stream wouldn't reach anybody. */
export function RelayNotices({ relay }: { relay: RelayState }) {
  const destinations = relay.status?.destinations ?? [];
  if (!relay.settings.enabled) return <OffNotice relay={relay} />;
  if (receivingPlaces(destinations).length > 0) return null;
  const byObs = destinations.filter(({ enabled, state }) => enabled && state === 'by_obs');
  if (byObs.length > 0) {
    return (
      <Notice tone="warning">
        {t(
          "OBS streams to {list} itself, and you haven't added another platform, so the copy only shows here.",
          { list: listPlaces(byObs) },
        )}
      </Notice>
    );
  }
  return (
    <Notice>
      {t(
        "You haven't added a platform yet, so this is a private test: your stream only shows here, nowhere public.",
      )}
    </Notice>
  );
}
