import type { RelayDestinationStatus } from '#shared/contract/relay.ts';

/** "unknown": YouTube had the stream, and may have it again in a moment. */
export type Sending = 'on' | 'off' | 'unknown';

/** Whether YouTube gets the stream. */
export function sendingToYoutube(destinations: readonly RelayDestinationStatus[]): Sending {
  const onYoutube = destinations.filter(one => one.platform === 'youtube' && one.enabled);
  if (onYoutube.some(({ state }) => state === 'live')) return 'on';
  return onYoutube.some(({ state, wasLive }) => state === 'reconnecting' && wasLive) ? 'unknown' : 'off';
}
