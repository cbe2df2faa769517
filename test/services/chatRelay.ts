import { startStandIn } from './standIn.ts';

/** The relay worker's rooms, where guests read a streamer's chat. */
export async function startChatRelay() {
  const server = await startStandIn();
  const state = {
    /** By room, the key that may write there. */
    keys: new Map<string, string>(),
    /** By room, what its guests were shown. */
    rooms: new Map<string, Record<string, unknown>[]>(),
  };
  server.onHandshake(address => (address.pathname === '/chatshare/publish' ? null : { status: 404 }));
  server.onSocket((socket, { searchParams }) => {
    const [room = '', key = ''] = ['room', 'key'].map(name => searchParams.get(name) ?? '');
    if ((state.keys.get(room) ?? key) !== key) return socket.close(4003);
    state.keys.set(room, key);
    const shown = state.rooms.get(room) ?? [];
    state.rooms.set(room, shown);
    socket.on('message', data => {
      const text = String(data);
      // What the app didn't know to have arrived comes once more.
      if (!shown.some(frame => JSON.stringify(frame) === text)) shown.push(JSON.parse(text));
    });
  });
  return {
    ...server,
    state,
    /** The connections look open, and nobody hears them any more. */
    freeze() {
      for (const socket of server.sockets) socket.pause();
    },
    drop() {
      for (const socket of server.sockets) socket.terminate();
    },
  };
}
export type ChatRelay = Awaited<ReturnType<typeof startChatRelay>>;
