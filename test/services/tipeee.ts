/*
 * Runs a local server that plays TipeeeStream: one route hands out the socket's host and port, the
 * handshake is checked against the key, and the frames follow the text format of Socket.IO. A
 * socket is sent events once it has asked to join the room named by the key, so a test waits for
 * isHeard before it sends a tip.
 */
import { startStandIn } from './standIn.ts';

export const TIPEEE_KEY = 'SECRET-tipeee';

/** TipeeeStream: where its socket is, and the socket, whose rooms are named by the streamers' keys. */
export async function startTipeee() {
  const server = await startStandIn({
    'GET /v2.0/site/socket': () => {
      const { protocol, hostname, port } = new URL(server.address);
      return { body: { message: 'success', datas: { host: `${protocol}//${hostname}`, port } } };
    },
  });
  const inRoom = new Set<object>();
  let tips = 0;

  server.onHandshake(({ searchParams }) =>
    searchParams.get('access_token') === TIPEEE_KEY ? null : { status: 403 },
  );
  server.onSocket(socket => {
    socket.on('message', data => {
      const text = String(data);
      // The ping "2" gets its pong "3". Events start with "42", so the JSON begins at the third
      // character.
      if (text === '2') socket.send('3');
      if (!text.startsWith('42')) return;
      const [name, { room, username }] = JSON.parse(text.slice(2));
      if (name === 'join-room' && room === TIPEEE_KEY && username) inRoom.add(socket);
    });
    socket.send('0{"sid":"a","pingInterval":25000,"pingTimeout":60000}');
    socket.send('40');
  });

  // Without an id the counter rises: the first tip is 1, the next 2. A given id leaves the counter
  // alone.
  const event = (type: string, parameters: object, id = ++tips) => {
    const frame = `42${JSON.stringify(['new-event', { appKey: 'a', event: { id, type, parameters } }])}`;
    for (const socket of server.sockets) if (inRoom.has(socket)) socket.send(frame);
    return id;
  };
  return {
    ...server,
    services: { tipeee: server.address },
    event,
    isHeard: () => [...server.sockets].some(socket => inRoom.has(socket)),
    /** With the id of an earlier one, it is that tip once more. */
    tip: (username: string, amount: number, id?: number) =>
      event('donation', { username, amount, currency: 'EUR', formattedMessage: 'hi' }, id),
  };
}
export type TipeeeStandIn = Awaited<ReturnType<typeof startTipeee>>;
