/*
 * Puts together the one status object that pages get, from the engine, the settings in force, the
 * saved destinations and what the relay's other parts report. It keeps no copy of that state: each
 * call of get asks all of them anew. Changes are announced through publish, which is throttled and
 * hands the result to onStatus.
 */
import type {
  DestinationState,
  RelayDestinationStatus,
  RelayStatus,
  SimulcastAbilities,
} from '#shared/contract/relay.ts';
import { presetOf, relayPlatformLabel, retiredNote } from '#shared/relay/presets.ts';
import { orElse } from '../../lib/guard.ts';
import { throttle } from '../../lib/throttle.ts';
import type { Store } from '../../store/index.ts';
import type { KeyAccounts, KeySources } from './destinations/index.ts';
import type { Engine } from './engine.ts';
import type { settingsInForce } from './settingsInForce.ts';

const PUBLISH_EVERY_MS = 300;

const ABILITIES: SimulcastAbilities = {
  takePhones: false,
  pointObs: true,
  runAlone: false,
  playOwnFiles: true,
  tagTitles: true,
  sendOneCopy: false,
  hearEnds: false,
  clipMb: 0,
};

/** Each member of the status that one part of the relay answers for. */
export type RelayParts = Required<
  Pick<
    RelayStatus,
    | 'tools'
    | 'lastReport'
    | 'obsCheck'
    | 'lastObsCheck'
    | 'testHold'
    | 'obsMode'
    | 'obsNote'
    | 'obsPointed'
    | 'direct'
    | 'obsScript'
    | 'obsVertical'
    | 'obsPlugin'
    | 'brb'
    | 'ingestSource'
  >
> &
  Pick<RelayStatus, 'video'>;

interface Deps {
  engine: Pick<Engine, 'status'>;
  store: Pick<Store, 'getRelayDestinationsPublic'>;
  inForce: () => ReturnType<typeof settingsInForce>;
  toolsPresent: () => boolean;
  /** What else the relay's parts have to say. */
  parts: () => RelayParts;
  obs: { isConnected(): boolean; isOpen(): boolean | null };
  keySources: KeySources;
  keyAccounts: KeyAccounts;
  onStatus(status: RelayStatus): void;
}

/** The state of things as pages see it. */
export function createStatus(deps: Deps) {
  const { engine, store, inForce, toolsPresent, parts, obs, keySources, keyAccounts, onStatus } = deps;

  function destinations(): RelayDestinationStatus[] {
    // Keyed by id, so that each saved destination finds what the engine says of it. One that the
    // engine doesn't list keeps the default 'idle' or 'off', and a retired platform overrides even
    // the engine's state.
    const sending = new Map(engine.status().destinations.map(one => [one.id, one]));
    return store.getRelayDestinationsPublic().map(destination => {
      const { id, platform, enabled } = destination;
      const gone = retiredNote(platform);
      return {
        ...destination,
        label: relayPlatformLabel(platform),
        color: gone ? '' : presetOf(platform).color,
        state: enabled ? 'idle' : 'off',
        problems: [],
        ...sending.get(id),
        ...(gone && { state: 'retired', problems: [gone] }),
      };
    });
  }

  // The order of the spreads matters, as later ones win: the merged destinations replace the
  // engine's bare list, and the obsMode from parts replaces the one from inForce.
  function get(): RelayStatus {
    // Asked once, so that obsConnected and obsOpen can't contradict each other within one status.
    // A connected OBS counts as open without asking isOpen, which may answer null.
    const obsConnected = obs.isConnected();
    return {
      where: 'pc',
      can: ABILITIES,
      ...engine.status(),
      destinations: destinations(),
      ...inForce(),
      ...parts(),
      toolsPresent: toolsPresent(),
      obsConnected,
      obsOpen: obsConnected || obs.isOpen(),
      keySources: Object.keys(keySources),
      keyAccounts: orElse({}, keyAccounts),
    };
  }
  // The status is built inside the throttled function, so what goes out is the state at the time
  // of sending, not at the time of the call.
  const publish = throttle(() => onStatus(get()), PUBLISH_EVERY_MS);

  return {
    get,
    destinations,
    publish: publish.call,
    /** Where the sending stands so. */
    platformsIn: (...states: DestinationState[]): string[] =>
      destinations()
        .filter(({ state }) => states.includes(state))
        .map(({ platform }) => platform),
    stop: publish.cancel,
  };
}
