import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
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
  const feeds = relayOn && relay ? [relay.feeds.main, relay.feeds.vertical] : [];
  const isFeedOnline = feeds.some(({ online }) => online);
  const isHolding = feeds.some(({ holdingSince }) => holdingSince > 0);
  const isObsStarting = obs?.state === 'starting';
  const isSending = obs?.active === true || isObsStarting || isFeedOnline;
  const isTest = relayOn && relay?.testHold === true && isSending && onAir.length === 0;
  const isRunning =
    obs?.active === true || isFeedOnline || isHolding || inState('live').length > 0 || onAir.length > 0;
  return {
    ...inputs,
    enabled,
    inState,
    isHolding,
    /** Nobody but the streamer sees the stream. */
    isTest,
    isOnAir: isRunning && !isTest,
    isConnecting:
      isObsStarting || (isFeedOnline && inState('live').length === 0 && inState('connecting').length > 0),
    isObsConnected: obs?.connected === true,
  };
}
export type Facts = ReturnType<typeof factsOf<MomentInputs>>;
