import { placeOf } from '../components/nav/index.ts';
import { useLive } from '../live/index.tsx';
import { postJson } from '../services/api.ts';
import { usePoll } from '../services/usePoll.ts';

const EVERY_MS = 20_000;

/** Spotify is asked often only while somebody looks: the window says so where it shows the playing song. */
export function useSongWatch(tab: string) {
  const place = placeOf(tab);
  const isConnected = useLive('spotifyAuth', ({ connected }) => connected);
  const shows = place?.item.key === 'music' && place.tab.preview !== undefined;
  usePoll(() => postJson('POST /api/spotify/watching'), isConnected && shows ? EVERY_MS : null);
}
