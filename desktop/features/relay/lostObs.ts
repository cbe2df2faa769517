import type { RelayFeedStatus } from '#shared/contract/relay.ts';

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
  let [isOn, wasLinked, wasSent, isEndTold] = [false, false, false, false];

  return {
    /** OBS says that it stopped streaming. */
    endTold() {
      isEndTold = true;
    },
    /** With each look at what OBS sends. Answers true once for a stream that was lost so. */
    follow({ online, holdingSince }: Pick<RelayFeedStatus, 'online' | 'holdingSince'>) {
      if (online && !isOn) [wasLinked, wasSent, isEndTold] = [false, false, false];
      const hasEnded = isOn && !online && holdingSince === 0;
      isOn = online;
      if (online) {
        wasLinked ||= isLinked();
        wasSent ||= isSent();
      }
      return hasEnded && wasSent && wasLinked && !isLinked() && !isEndTold;
    },
  };
}
