import type { FullRelayStatus } from '#shared/contract/relay.ts';

/** They get the stream, or are about to. */
const GETS_IT = ['connecting', 'live', 'reconnecting', 'by_obs'];

/** What the simulcast says of the stream that it is sent: on this PC, or in the cloud. */
export function simulcastWord(status: Partial<Omit<FullRelayStatus, 'settings'>>) {
  const { where, enabled: isSwitchedOn, feeds, destinations, testHold, direct = [], refused } = status;
  // The cloud takes a stream even while it is switched off.
  const isForNobody = isSwitchedOn === false || destinations?.every(({ enabled }) => !enabled) === true;
  const all = Object.values(feeds ?? {});
  const isHeld = !isForNobody && all.some(({ holdingSince }) => holdingSince > 0);
  const on = isHeld || all.some(({ online }) => online);
  const to = (destinations ?? []).filter(({ enabled, state }) => enabled && GETS_IT.includes(state));
  const isTaken =
    !destinations || to.some(({ state, wasLive }) => wasLive || state === 'live' || state === 'by_obs');
  // It may go on trying, and won't get in.
  const isTurnedAway = !on && (refused?.until ?? 0) > Date.now();
  const starts = all.map(({ since }) => since).filter(Boolean);
  return {
    // Where the streaming program has viewers of its own, what it sends here is a copy of what they see.
    isPrivate: testHold === true || (direct.length === 0 && (isTurnedAway || (on && isForNobody))),
    isHeld,
    isTaken,
    report: {
      on,
      isInCloud: where === 'cloud',
      to: to.map(({ platform }) => platform),
      ...(starts.length > 0 && { since: Math.min(...starts) }),
    },
  };
}
