import type { NowPlayingState, PlayingTrack } from '#shared/contract/music.ts';
import { pageOf, type Spotify } from '../../connectors/spotify/index.ts';

const FRESH_MS = 10_000;
/** Whoever follows the player looks as often, and then waits for the answer. */
const SEEN_MS = 12_000;

interface Deps {
  isSignedIn: () => boolean;
  spotify: Pick<Spotify, 'getNowPlaying' | 'onSkipped'>;
  /** What the player that is followed showed last, and when (`performance.now`). Null while nobody follows it. */
  seen: () => { state: NowPlayingState; at: number } | null;
}

/** What plays, for texts and keys that need it now and then. All copies of the app share one quota. */
export function createLookUp({ isSignedIn, spotify, seen }: Deps) {
  let askedAt = Number.NEGATIVE_INFINITY;
  let answer: Promise<PlayingTrack | null> = Promise.resolve(null);
  spotify.onSkipped(() => {
    askedAt = Number.NEGATIVE_INFINITY;
  });

  async function playing(): Promise<PlayingTrack | null> {
    if (!isSignedIn()) return null;
    const last = seen();
    const now = performance.now();
    if (last && last.at > askedAt && now - last.at < SEEN_MS) return last.state.current;
    if (now - askedAt >= FRESH_MS) {
      askedAt = now;
      answer = spotify.getNowPlaying().catch(() => last?.state.current ?? null);
    }
    return answer;
  }

  return {
    isPlaying: async () => (await playing())?.isPlaying === true,
    /** As texts name it. */
    async song() {
      const current = await playing();
      return current && { track: current.name, artist: current.artist, url: pageOf(current) };
    },
  };
}
