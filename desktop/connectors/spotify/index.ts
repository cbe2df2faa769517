import { createSpotifyGate, type GateDeps } from './gate.ts';
import { createSpotifyPlayer } from './player.ts';

export { type AskSpotify, refusalStatus } from './gate.ts';
export { closeness, findShorterVersion } from './matching.ts';
export { isSameTrack, pageOf, readTrack, type SpotifyDevice, type SpotifyQueue } from './player.ts';
export { createSpotifyPoller, type SpotifyDemand, type SpotifyPoller } from './poller.ts';
export * from './signIn.ts';

/** The streamer's Spotify, behind one gate. */
export function createSpotify(deps: GateDeps) {
  const gate = createSpotifyGate(deps);
  return { ...gate, ...createSpotifyPlayer(gate.ask) };
}
export type Spotify = ReturnType<typeof createSpotify>;
