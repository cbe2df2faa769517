import { createEvents } from '../../lib/events.ts';
import { createSpotifyGate, type GateDeps } from './gate.ts';
import { createSpotifyPlayer } from './player.ts';

export { type AskSpotify, refusalStatus } from './gate.ts';
export { closeness, findShorterVersion } from './matching.ts';
export {
  isSameTrack,
  linkedTrack,
  pageOf,
  readTrack,
  type SpotifyDevice,
  type SpotifyQueue,
} from './player.ts';
export { createSpotifyPoller, type SpotifyDemand, type SpotifyPoller } from './poller.ts';
export * from './signIn.ts';

/** The streamer's Spotify, behind one gate. */
export function createSpotify(deps: GateDeps) {
  const gate = createSpotifyGate(deps);
  const player = createSpotifyPlayer(gate.ask);
  const events = createEvents<{ skipped: [] }>('spotify');
  return {
    ...gate,
    ...player,
    async skip() {
      await player.skip();
      events.emit('skipped');
    },
    /** Another song plays now, by the app's doing. */
    onSkipped: (listener: () => void) => events.on('skipped', listener),
    /** Until when no song can be requested. */
    rateLimit: () => gate.rateLimit('GET /search', 'POST /me/player/queue'),
    /** Until when nobody learns what plays. */
    playerLimit: () => gate.rateLimit('GET /me/player/currently-playing'),
  };
}
export type Spotify = ReturnType<typeof createSpotify>;
