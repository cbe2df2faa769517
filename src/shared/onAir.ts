import type { ObsStreamStatus } from './contract/obs.ts';
import type { RelayStatus } from './contract/relay.ts';

interface Signs {
  /** Null where OBS isn't asked. */
  obs: Pick<ObsStreamStatus, 'active' | 'state'> | null;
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
  return {
    isOnAir: Boolean(obs?.active) || isFed || isHeld || isSent || isLiveSomewhere,
    isConnecting: obs?.state === 'starting' || (isFed && !isSent && sending.includes('connecting')),
    isHeld,
  };
}
