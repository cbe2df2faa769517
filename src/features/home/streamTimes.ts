import type { ObsStreamStatus } from '#shared/contract/obs.ts';
import { isOnAir, type LiveState } from '#shared/live.ts';
import type { Page } from '../../live/index.tsx';
import { createSlices } from '../../live/slice.ts';

/**
 * What Home remembers beside the hub's record of the stream. It comes and goes meanwhile, and the window keeps it.
 * `onBegin`: another stream than the last one, with its start.
 */
export function createStreamTimes({ onFrame }: Pick<Page, 'onFrame'>, onBegin: (at: number) => void) {
  /** When the streamer had read of the last end, and went on. */
  const { forgottenAt } = createSlices({ forgottenAt: 0 });
  const obs = { isActive: false, isCut: false };
  /** Of the last stream. It may turn out to have begun earlier, never later. */
  let startedAt = 0;

  function hearObs(status: ObsStreamStatus | null) {
    const isActive = status?.active === true;
    if (isActive || obs.isActive) obs.isCut = !status?.connected;
    obs.isActive = isActive;
  }
  function hear(state: LiveState | null) {
    if (!state?.stream) return;
    if (!isOnAir(state.stream.phase) || state.stream.startedAt <= startedAt) return;
    startedAt = state.stream.startedAt;
    // That was of the stream before.
    if (!obs.isActive) obs.isCut = false;
    onBegin(startedAt);
  }

  onFrame('hello', ({ config }) => {
    hearObs(config.obsStream);
    hear(config.liveState);
  });
  onFrame('obsStream', ({ status }) => hearObs(status));
  onFrame('liveState', ({ liveState }) => hear(liveState));

  return {
    /** OBS was gone in the middle of its stream. */
    isCut: () => obs.isCut,
    /** The streamer has ended what a lost OBS had left behind: nothing is cut any more. */
    endCut() {
      obs.isCut = false;
    },
    forgottenAt,
    /** Its card closes. `endedAt`: as another PC's clock may have told it. */
    forgetEnd: (endedAt: number) => forgottenAt.set(Math.max(Date.now(), endedAt)),
  };
}
