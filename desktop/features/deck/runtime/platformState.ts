import type { RelayDestinationStatus, RelayStatus } from '#shared/contract/relay.ts';
import type { DeckPlatform } from '../catalog/index.ts';

type State = RelayDestinationStatus['state'];

/** What counts where a platform has more than one destination: the first that any of them is in. */
const STATES: readonly [DeckPlatform['state'], readonly State[]][] = [
  ['live', ['live']],
  // Whatever tries again may have been live a moment ago: a single press must not end it.
  ['needs', ['reconnecting', 'failed', 'needs_setup', 'retired']],
  ['connecting', ['connecting']],
];

/** OBS streams there itself, and its stream runs. */
export const isSentByObs = ({ feeds }: Partial<RelayStatus>, { enabled, state }: RelayDestinationStatus) =>
  enabled && state === 'by_obs' && Object.values(feeds ?? {}).some(({ online }) => online);

/** The platforms of the simulcast. While that is off, so are they. */
export function platformsOf(relay: Partial<RelayStatus> | null, isOn: boolean): DeckPlatform[] {
  const byPlatform = Map.groupBy(relay?.destinations ?? [], ({ platform }) => platform);
  return [...byPlatform].map(([platform, destinations]) => {
    const enabled = destinations.filter(one => one.enabled);
    if (relay && isOn && enabled.some(one => isSentByObs(relay, one))) {
      return { platform, on: true, state: 'live' };
    }
    const state = STATES.find(([, states]) => enabled.some(one => states.includes(one.state)))?.[0];
    return isOn
      ? { platform, on: enabled.length > 0, state: state ?? 'off' }
      : { platform, on: false, state: 'off' };
  });
}
