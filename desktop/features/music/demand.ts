import type { SpotifyDemand, SpotifyPoller } from '../../connectors/spotify/index.ts';

/** Pages that show the playing song, by their kind. */
const SHOWS_SONG = ['nowplaying', 'docks', 'dashboard'];
/** The app's window says every 20 seconds that it shows the song. */
const WATCH_MS = 45_000;

interface Deps {
  isPageOpen: (kind: string) => boolean;
  /** A viewer's song waits or plays. */
  isRequestKnown: () => boolean;
}

/** Who wants to know what plays: every copy of the app shares one quota, so Spotify is asked no more than needed. */
export function createDemand({ isPageOpen, isRequestKnown }: Deps) {
  let watchedAt = Number.NEGATIVE_INFINITY;
  const isWatched = () => Date.now() - watchedAt < WATCH_MS;

  return {
    now(): SpotifyDemand {
      const queue = isWatched() || SHOWS_SONG.some(isPageOpen);
      return { fast: queue || isRequestKnown(), queue };
    },
    noteWatcher(poller: Pick<SpotifyPoller, 'nudge'>) {
      if (!isWatched()) poller.nudge({ queue: true });
      watchedAt = Date.now();
    },
    notePageOpened(kind: string, poller: Pick<SpotifyPoller, 'nudge'>) {
      if (SHOWS_SONG.includes(kind)) poller.nudge({ queue: true });
    },
  };
}
