import type { RelayDestinationStatus } from '#shared/contract/relay.ts';
import { isOnAir, isSent, type StreamPhase } from '#shared/live.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { cloudRefusalText, destinationName, isWatchable, testAudience } from '../../../relay/index.ts';
import type { MomentInputs, StreamFacts } from './types.ts';

export const namesOf = (list: readonly { label: string }[]) => formatList(list.map(({ label }) => label));
export const destinationNames = (list: readonly RelayDestinationStatus[]) =>
  formatList(list.map(destinationName));

function asTold(one: RelayDestinationStatus, phase: StreamPhase): RelayDestinationStatus {
  // A further try begins nothing new: until it succeeds, the platform lacks the stream.
  if (one.state === 'connecting' && one.error) return { ...one, state: 'reconnecting' };
  // The simulcast has no part in what OBS streams itself; it is live all the same.
  return one.state === 'by_obs' && phase === 'live' ? { ...one, state: 'live' } : one;
}

/** What the tests of the moments ask. */
export function factsOf<Inputs extends StreamFacts>(inputs: Inputs) {
  const { phase, relayOn, relay, obs, onAir, isObsLost, endsInCloud, phone } = inputs;
  const enabled = relayOn
    ? (relay?.destinations.filter(one => one.enabled).map(one => asTold(one, phase)) ?? [])
    : [];
  const inState = (...states: string[]) => enabled.filter(({ state }) => states.includes(state));
  const isHeld = phase === 'held';
  const isVideo = relayOn && relay?.ingestSource === 'video';
  /** What OBS streams to a platform itself says nothing of the others. */
  const isSeen = onAir.some(({ key }) => !relay?.direct.includes(key));
  const isTest = relay ? relay.testHold && !isSeen && isSent(phase) : phase === 'private';
  const stopped = inState('paused');
  const isStopped =
    isSent(phase) &&
    stopped.length > 0 &&
    stopped.length === enabled.length &&
    onAir.every(({ key }) => stopped.some(({ platform }) => platform === key));
  /**
   * A video counts as live from its first second, and a stream that is back goes on: no platform has it by then, whatever
   * those say that still show the one before.
   */
  const comesTo = inState('connecting', ...(isVideo ? ['waiting'] : []));
  const isNowhereYet =
    phase === 'live' &&
    comesTo.length > 0 &&
    inState('live').length === 0 &&
    onAir.every(({ key }) => comesTo.some(({ platform }) => platform === key));
  /** No platform takes it, or none gets it, and Home says why. */
  const isRefused =
    phase === 'connecting' && (inputs.isPassedBy || inState('failed', 'reconnecting').length > 0);
  const isOff = relay?.enabled === false;
  const refusal = relay && phase === 'private' ? cloudRefusalText(relay) : null;
  const isKeptOut = isOff || refusal !== null || enabled.length === 0;
  const isUnseen = !isTest && (isStopped || (phase === 'private' && isKeptOut));
  return {
    ...inputs,
    enabled,
    inState,
    /** Where viewers can watch the stream. */
    watchable: enabled.filter(one => isWatchable(one, relay ?? {})),
    isVideo,
    isRefused,
    isHeld,
    /** The simulcast keeps the stream from its platforms. */
    isTest,
    audience: testAudience(relay ?? { testHold: isTest, direct: [] }),
    /** It is no test, and goes nowhere. */
    isUnseen,
    /** Since Sendaro is switched off, where the stream comes in. */
    isOff,
    /** Why the cloud has turned it away. */
    refusal: refusal?.text,
    /** Since the streamer has stopped every platform for this stream. */
    isStopped,
    isNowhereYet,
    // A test that has just ended is private for a moment more.
    isConnecting: !isRefused && (phase === 'connecting' || phase === 'private' || (isVideo && isNowhereYet)),
    isOnAir: !isTest && (isOnAir(phase) || isObsLost || isRefused),
    /** Not by this PC, whose network it doesn't need. */
    isSentElsewhere: phone || endsInCloud !== null || Boolean(obs?.elsewhere),
    isObsConnected: obs?.connected === true,
    /** There is something to end: what OBS sends, or what stands in for it. */
    canEnd: endsInCloud ?? ((obs?.connected === true && obs.active) || isHeld || isVideo),
    /** Also before it is sent anywhere. */
    canStop: endsInCloud ?? (obs?.connected === true || isVideo),
  };
}
export type Facts = ReturnType<typeof factsOf<MomentInputs>>;
