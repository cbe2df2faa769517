import type { RelayDestinationStatus } from '#shared/contract/relay.ts';

/** "unknown": YouTube had the stream, and may have it again in a moment. */
export type Sending = 'on' | 'off' | 'unknown';

const youtubeOf = (destinations: readonly RelayDestinationStatus[]) =>
  destinations.filter(one => one.platform === 'youtube' && one.enabled);

/** The next stream goes there too. */
export const isYoutubeOn = (destinations: readonly RelayDestinationStatus[] = []) =>
  youtubeOf(destinations).length > 0;

/** Whether YouTube gets the stream. */
export function sendingToYoutube(destinations: readonly RelayDestinationStatus[]): Sending {
  const onYoutube = youtubeOf(destinations);
  if (onYoutube.some(({ state }) => state === 'live')) return 'on';
  return onYoutube.some(({ state, wasLive }) => state === 'reconnecting' && wasLive) ? 'unknown' : 'off';
}
