import type { SpotifyDemand } from '../../connectors/spotify/index.ts';

/** Pages that show the playing song, by their kind. */
const SHOWS_SONG = ['nowplaying', 'docks', 'dashboard'];
/** The app's window says every 20 seconds that it shows the song. */
const WATCH_MS = 45_000;

interface Deps {
  isPageOpen: (kind: string) => boolean;
  /** A viewer's song waits or plays. */
  isRequestKnown: () => boolean;
  /** The song is wanted at once. */
  onShown: () => void;
}

/** Who wants to know what plays: every copy of the app shares one quota, so Spotify is asked no more than needed. */
export function createDemand({ isPageOpen, isRequestKnown, onShown }: Deps) {
  let watchedAt = Number.NEGATIVE_INFINITY;
  const isWatched = () => Date.now() - watchedAt < WATCH_MS;
  const isShown = () => isWatched() || SHOWS_SONG.some(isPageOpen);

  return {
    /** Something shows the song. */
    isShown,
    now(): SpotifyDemand {
      const queue = isShown();
      return { fast: queue || isRequestKnown(), queue };
    },
    noteWatcher() {
      const isNew = !isWatched();
      watchedAt = Date.now();
      if (isNew) onShown();
    },
    notePageOpened(kind: string) {
      if (SHOWS_SONG.includes(kind)) onShown();
    },
  };
}
