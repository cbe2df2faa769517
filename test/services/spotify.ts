import type { AskOutside } from '../../desktop/lib/outside.ts';
import { answerApi } from './spotify/api.ts';
import { createPlayer } from './spotify/player.ts';
import { answerSignIn } from './spotify/signIn.ts';
import { createState } from './spotify/state.ts';
import { findRoute, type Responder, startStandIn } from './standIn.ts';

/** The same without a network, so that songs pass in a moment of a test's own clock. */
export function createSpotifyWorld() {
  const state = createState();
  const player = createPlayer(state);
  const routes = new Map<string, Responder>();
  answerApi({ answer: (route, respond) => void routes.set(route, respond) }, state, player);
  const now = { offline: false };

  const askOutside: AskOutside = async (address, { method = 'GET', headers = {} } = {}) => {
    if (now.offline) throw new Error('ENOTFOUND');
    const { pathname: path, searchParams: query } = new URL(address);
    const { responder, params } = findRoute(routes, `${method} ${path}`)!;
    const answer = await responder({
      method,
      path,
      query,
      params,
      body: '',
      headers: headers as Record<string, string>,
    });
    const { status = 200, body = null } = answer;
    return { ok: status < 300, status, headers: new Headers(answer.headers), text: '', body };
  };
  return { state, player, now, askOutside };
}

/**
 * Spotify with one listener, whose key is "key" and whose app is "client". Its queue is a plain list: how the real one
 * mixes in a playlist, or plays on when it is empty, isn't known here.
 */
export async function startSpotify() {
  const server = await startStandIn();
  const state = createState();
  const player = createPlayer(state);
  answerSignIn(server, state);
  answerApi(server, state, player);

  return {
    ...server,
    /** What the app is to be told of it. */
    services: { spotifySignIn: server.address, spotifyApi: `${server.address}/v1` },
    hint: 'In Music → Setup, enter "client" as your own Spotify app\'s Client ID. `spotify.player` is what plays.',
    state,
    player,
  };
}
export type SpotifyStandIn = Awaited<ReturnType<typeof startSpotify>>;
