import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { destinationName, testAudience } from '../../../relay/index.ts';
import { readOnAir } from './readOnAir.ts';
import type { MomentInputs, StreamFacts } from './types.ts';

export const namesOf = (list: readonly { label: string }[]) => formatList(list.map(({ label }) => label));
export const destinationNames = (list: readonly RelayDestinationStatus[]) =>
  formatList(list.map(destinationName));

/** What the tests of the moments ask. */
export function factsOf<Inputs extends StreamFacts>(inputs: Inputs) {
  const { relayOn, relay, obs, onAir } = inputs;
  const enabled = relayOn ? (relay?.destinations.filter(one => one.enabled) ?? []) : [];
  const inState = (...states: string[]) => enabled.filter(({ state }) => states.includes(state));
  const isLiveSomewhere = onAir.length > 0;
  const stream = readOnAir({ obs, relay: relayOn ? relay : null, isLiveSomewhere });
  const isVideo = relayOn && relay?.ingestSource === 'video';
  /** What OBS streams to a platform itself says nothing of the others. */
  const isSeen = onAir.some(({ key }) => !relay?.direct.includes(key));
  const isTest = relayOn && relay?.testHold === true && !isSeen && (stream.isOnAir || stream.isConnecting);
  const isSentByObs = obs?.active === true && ['service', 'custom'].includes(obs.sendsTo?.kind ?? '');
  const isUnseen =
    relayOn &&
    relay !== null &&
    stream.isOnAir &&
    !isTest &&
    !isLiveSomewhere &&
    !isSentByObs &&
    enabled.length === 0;
  return {
    ...inputs,
    ...stream,
    enabled,
    inState,
    isVideo,
    /** The simulcast keeps the stream from its platforms. */
    isTest,
    audience: testAudience(relay),
    /** It is no test, and goes nowhere. */
    isUnseen,
    isOnAir: stream.isOnAir && !isTest && !isUnseen,
    isObsConnected: obs?.connected === true,
    /** There is something to end: what OBS sends, or what stands in for it. */
    canEnd: (obs?.connected === true && obs.active) || stream.isHeld || isVideo,
  };
}
export type Facts = ReturnType<typeof factsOf<MomentInputs>>;
