import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { destinationName } from '../../destinations/DestinationRow.tsx';

type Places = readonly RelayDestinationStatus[];

/** Without the platforms that have shut down. */
export const placesOf = (status: { destinations: Places } | null): RelayDestinationStatus[] =>
  status?.destinations.filter(({ state }) => state !== 'retired') ?? [];

export const livePlaces = (places: Places) =>
  places.filter(({ enabled, state }) => enabled && state === 'live');

/** Those that the relay itself sends to. */
export const receivingPlaces = (places: Places) =>
  places.filter(({ enabled, state }) => enabled && state !== 'retired' && state !== 'by_obs');

export const listPlaces = (places: Places) => formatList(places.map(destinationName));
