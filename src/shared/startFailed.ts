import type { ObsStreamStatus } from './contract/obs.ts';

const SHOWN_MS = 10 * 60_000;

/** OBS was to start the stream a moment ago, and didn't. OBS itself says why. */
export const startFailed = (
  { connected, failedAt }: Pick<ObsStreamStatus, 'connected' | 'failedAt'>,
  now = Date.now(),
) => connected && now - failedAt < SHOWN_MS;
