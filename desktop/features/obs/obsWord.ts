import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import { queryPlatforms } from '#shared/platforms/list.ts';

/** What OBS says of the stream that it sends. `isOver`: also where OBS itself can't say so any more. */
export function obsWord(status: ObsStreamStatus, isOver = false) {
  const { connected, active, reconnecting, state, durationMs, sendsTo } = status;
  const to = queryPlatforms().filter(({ label }) => label === sendsTo?.name);
  return {
    ...(isOver && { isBroken: state !== 'stopping' }),
    on: active,
    isLost: !connected && !isOver,
    isCut: reconnecting,
    since: Date.now() - durationMs,
    to: to.map(({ id }) => id),
    // Until OBS has said where to, it may be a private test.
    isOurs: !sendsTo || sendsTo.kind === 'sendaro',
  };
}
