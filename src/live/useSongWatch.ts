import { postJson } from '../services/api.ts';
import { usePoll } from '../services/usePoll.ts';
import { useLive } from './index.tsx';

const EVERY_MS = 20_000;

/** Spotify is asked often only while somebody looks: a page says so that shows the playing song. */
export function useSongWatch(isShown: boolean) {
  const isConnected = useLive('spotifyAuth', ({ connected }) => connected);
  usePoll(() => postJson('POST /api/spotify/watching'), isConnected && isShown ? EVERY_MS : null);
}
