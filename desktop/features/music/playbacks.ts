import type { PlayingTrack } from '#shared/contract/music.ts';
import { isSameTrack } from '../../connectors/spotify/index.ts';

/** Spotify's positions are not exact: two answers may cross. */
const JITTER_MS = 2000;

/**
 * Tells one playback from the next, also where a song follows itself. Whoever asks for the song that plays must not
 * become its requester, who could have it skipped.
 */
export function createPlaybacks() {
  let count = 0;
  let last: PlayingTrack | null = null;
  /** It began no later. Only its first look tells: a pause would make it younger. */
  let begunBy = 0;

  return {
    /** How many there have been. */
    count: () => count,
    see(current: PlayingTrack) {
      const goesOn = last && isSameTrack(last, current) && current.progressMs >= last.progressMs - JITTER_MS;
      if (!goesOn) {
        count++;
        begunBy = Date.now() - current.progressMs;
      }
      last = current;
    },
    /** The running one began after this request was queued. */
    isOf({ after, queuedAt }: { after: number; queuedAt: number }) {
      // The first new one may have begun unseen, before the request came.
      return count > after + 1 || (count === after + 1 && begunBy >= queuedAt);
    },
  };
}
