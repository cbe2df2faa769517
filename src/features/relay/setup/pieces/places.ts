import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { destinationName } from '../../destinations/destinationName.ts';
import { isWatchable } from '../../state/watchable.ts';

type Places = readonly RelayDestinationStatus[];

/** Without the platforms that have shut down. */
export const placesOf = (status: { destinations: Places } | null): RelayDestinationStatus[] =>
  status?.destinations.filter(({ state }) => state !== 'retired') ?? [];

/** Where viewers can watch it. */
export const livePlaces = (status: FullRelayStatus | null) =>
  placesOf(status).filter(one => one.enabled && isWatchable(one, status!));

/** Those that the relay itself sends to, and not those that are watched whatever it does. */
export function receivingPlaces(
  status: { destinations: Places; direct: FullRelayStatus['direct'] } | null,
): RelayDestinationStatus[] {
  const places = placesOf(status).filter(({ enabled }) => enabled);
  /** Of two accounts there, nobody knows which one OBS streams to. */
  const isWatched = ({ platform }: RelayDestinationStatus) =>
    platform !== 'custom' &&
    status!.direct.includes(platform) &&
    places.filter(other => other.platform === platform).length === 1;
  return places.filter(one => one.state !== 'by_obs' && !isWatched(one));
}

/** Those that are on and get nothing of a stream that goes past Sendaro. `seenOn`: where it is watched all the same. */
export const leftOut = (status: FullRelayStatus, seenOn: readonly string[]) =>
  receivingPlaces(status).filter(
    ({ platform, state }) => (state === 'waiting' || state === 'idle') && !seenOn.includes(platform),
  );

/** It should have the stream by now, and says why it hasn't. Its next try changes nothing of that. */
export const isTurnedAway = ({ state, error }: RelayDestinationStatus) =>
  state === 'failed' || (error !== null && (state === 'connecting' || state === 'reconnecting'));

export const listPlaces = (places: Places) => formatList(places.map(destinationName));
