import type { RelayFeedStatus } from '#shared/contract/relay.ts';

/** The media server may notice the end some seconds late. */
const TOGETHER_MS = 60_000;

interface Deps {
  isLinked(): boolean;
  /** A platform has the stream. */
  isSent(): boolean;
}

/**
 * Notices that OBS closed or crashed in mid-stream while nothing stood in for it: to the media server, that looks like
 * any other end.
 */
export function createLostObs({ isLinked, isSent }: Deps) {
  let [isOn, wasSent, isEndTold] = [false, false, false];
  /** A link that was lost earlier has nothing to do with the end of the stream. */
  let linkedAt = Number.NEGATIVE_INFINITY;
  const isGone = () => !isLinked() && performance.now() - linkedAt < TOGETHER_MS;

  return {
    /** OBS itself went with its stream. */
    isGone,
    /** Whoever sends it says that it stops: OBS, or a video. */
    endTold() {
      isEndTold = true;
    },
    /** Of the stream that runs, or of the last one. */
    isEndTold: () => isEndTold,
    /** With each look at what OBS sends. Answers true once for a stream that was lost so. */
    follow({ online, holdingSince }: Pick<RelayFeedStatus, 'online' | 'holdingSince'>) {
      if (online && !isOn) [linkedAt, wasSent, isEndTold] = [Number.NEGATIVE_INFINITY, false, false];
      const hasEnded = isOn && !online && holdingSince === 0;
      isOn = online;
      if (online) {
        if (isLinked()) linkedAt = performance.now();
        wasSent ||= isSent();
      }
      return hasEnded && wasSent && isGone() && !isEndTold;
    },
  };
}
