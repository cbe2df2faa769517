import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import type { RelayStatus } from '#shared/contract/relay.ts';

/** Until then, what OBS sends is still on its way through the relay. */
const ON_ITS_WAY_MS = 10_000;

interface Signs {
  /** Null where OBS isn't asked. */
  obs: Pick<ObsStreamStatus, 'active' | 'state' | 'sendsTo' | 'durationMs'> | null;
  /** The simulcast's, from this PC or the cloud; null while it is off. */
  relay: Partial<Pick<RelayStatus, 'feeds' | 'destinations'>> | null;
  /** A platform says itself that the streamer is live there. */
  isLiveSomewhere: boolean;
}

/** Whether a stream runs, from all that can tell, and how it stands. */
export function readOnAir({ obs, relay, isLiveSomewhere }: Signs) {
  const feeds = Object.values(relay?.feeds ?? {});
  const sending = (relay?.destinations ?? []).filter(({ enabled }) => enabled).map(({ state }) => state);
  const isFed = feeds.some(({ online }) => online);
  const isSent = sending.includes('live');
  /** What sends the stream is gone, and viewers see the break clip until it is back. */
  const isHeld = feeds.some(({ holdingSince }) => holdingSince > 0);
  const isOnItsWay =
    obs?.active === true && obs.sendsTo?.kind === 'sendaro' && obs.durationMs < ON_ITS_WAY_MS && !isFed;
  return {
    isOnAir: Boolean(obs?.active) || isFed || isHeld || isSent || isLiveSomewhere,
    isConnecting:
      obs?.state === 'starting' ||
      (relay !== null && isOnItsWay && !isSent && !isHeld) ||
      (isFed && !isSent && sending.includes('connecting')),
    isHeld,
  };
}
