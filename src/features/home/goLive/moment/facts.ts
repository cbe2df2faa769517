import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { readOnAir } from '#shared/onAir.ts';
import { joinList } from '../../../../i18n/joinList.ts';
import type { MomentInputs, StreamFacts } from './types.ts';

export const destinationLabel = ({ label, name }: RelayDestinationStatus) => label || name;
export const namesOf = (list: readonly { label: string }[]) => joinList(list.map(({ label }) => label));
export const destinationNames = (list: readonly RelayDestinationStatus[]) =>
  joinList(list.map(destinationLabel));

/** What the tests of the moments ask. */
export function factsOf<Inputs extends StreamFacts>(inputs: Inputs) {
  const { relayOn, relay, obs, onAir } = inputs;
  const enabled = relayOn ? (relay?.destinations.filter(one => one.enabled) ?? []) : [];
  const inState = (...states: string[]) => enabled.filter(({ state }) => states.includes(state));
  const isLiveSomewhere = onAir.length > 0;
  const stream = readOnAir({ obs, relay: relayOn ? relay : null, isLiveSomewhere });
  const isTest =
    relayOn && relay?.testHold === true && !isLiveSomewhere && (stream.isOnAir || stream.isConnecting);
  return {
    ...inputs,
    ...stream,
    enabled,
    inState,
    /** Nobody but the streamer sees the stream. */
    isTest,
    isOnAir: stream.isOnAir && !isTest,
    isObsConnected: obs?.connected === true,
  };
}
export type Facts = ReturnType<typeof factsOf<MomentInputs>>;
