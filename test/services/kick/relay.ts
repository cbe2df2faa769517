/*
 * Hands follows to the service in two ways: at once over the open WebSockets, or from a buffer
 * that the next poll or the next socket to connect empties. Both ways pass the same token check
 * against the keys in the shared state.
 */
import type { WebSocket } from 'ws';
import type { StandIn } from '../standIn.ts';
import type { State } from './state.ts';

/** The service's relay: it takes Kick's word of each follow and passes it on, or keeps it until somebody listens. */
export function createRelay(server: StandIn, state: State) {
  const listeners = new Set<WebSocket>();
  let kept: object[] = [];

  // A key of user 100 fits only `broadcaster_user_id=100`. Without that parameter the query gives
  // null, which equals no string.
  const mayListen = (authorization = '', address: URL | URLSearchParams) => {
    const query = address instanceof URL ? address.searchParams : address;
    const user = state.keys.get(authorization.replace('Bearer ', ''))?.user;
    return String(user?.id) === query.get('broadcaster_user_id');
  };

  server.answer('GET /kick/events', ({ headers, query }) => {
    if (!mayListen(headers.authorization, query)) return { status: 401, body: { error: 'bad user token' } };
    const events = kept;
    kept = [];
    return { body: { events } };
  });

  return {
    greet(socket: WebSocket, address: URL, authorization = '') {
      if (!mayListen(authorization, address)) return socket.close(4401, 'bad user token');
      listeners.add(socket);
      socket.on('close', () => listeners.delete(socket));
      for (const follow of kept) socket.send(JSON.stringify(follow));
      kept = [];
    },
    listeners,
    cut() {
      for (const socket of listeners) socket.terminate();
      listeners.clear();
    },
    passOn(follow: { username: string; profilePicture: string }) {
      if (!state.subscriptions.some(one => one.broadcaster_user_id === state.me.id)) return;
      // While nobody is connected the loop below does nothing, so a follow is either kept or sent,
      // not both.
      if (listeners.size === 0) kept.push(follow);
      for (const socket of listeners) socket.send(JSON.stringify(follow));
    },
  };
}
