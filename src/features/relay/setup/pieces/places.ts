import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { destinationName } from '../../destinations/DestinationRow.tsx';
import { isWatchable } from '../../youtube/state.ts';

type Places = readonly RelayDestinationStatus[];

/** Without the platforms that have shut down. */
export const placesOf = (status: { destinations: Places } | null): RelayDestinationStatus[] =>
  status?.destinations.filter(({ state }) => state !== 'retired') ?? [];

/** Where viewers can watch it. */
export const livePlaces = (status: FullRelayStatus | null) =>
  placesOf(status).filter(one => one.enabled && isWatchable(one, status!));

/** Those that the relay itself sends to. */
export const receivingPlaces = (places: Places) =>
  places.filter(({ enabled, state }) => enabled && state !== 'retired' && state !== 'by_obs');

export const listPlaces = (places: Places) => formatList(places.map(destinationName));
