/*
 * Puts a small TCP relay in front of each service, so that the connection to all of them can be
 * cut and brought back at once. Callers swap an address for one on this relay, which pipes bytes
 * both ways without reading them. One flag, shared by all relays, decides whether connections and
 * their endings are passed on.
 */
import { connect, createServer, type Server, type Socket } from 'node:net';

interface Line {
  near: Socket;
  far: Socket;
}

/** The streamer's line to everything outside, which can be lost. */
export function createNetwork() {
  const lines = new Set<Line>();
  const servers = new Map<string, Server>();
  let isLost = false;

  function pass(near: Socket, port: number) {
    if (isLost) return near.resetAndDestroy();
    const line = { near, far: connect(port, '127.0.0.1') };
    lines.add(line);
    for (const [one, other] of [
      [near, line.far],
      [line.far, near],
    ] as const) {
      // An error without a listener would end the process; the close that follows it does the
      // tidying.
      one.on('error', () => {});
      one.on('close', () => {
        lines.delete(line);
        // During an outage the other end must not learn that this one has gone.
        if (!isLost) other.destroy();
      });
      one.pipe(other);
    }
  }

  return {
    /** The same place, reached over this line. */
    async over(address: string) {
      // The scheme becomes http just for reading host and port; the address handed back keeps its
      // own.
      const { host, port } = new URL(address.replace(/^\w+/, 'http'));
      let server = servers.get(host);
      if (!server) {
        server = createServer(near => pass(near, Number(port)));
        servers.set(host, server);
        await new Promise<void>(resolve => server!.listen(0, '127.0.0.1', resolve));
      }
      return address.replace(host, `127.0.0.1:${(server.address() as { port: number }).port}`);
    },
    /** Nothing gets through any more, and nobody is told. */
    lose() {
      isLost = true;
      // The sockets stay open but are no longer read, so both ends just hear nothing.
      for (const { near, far } of lines) for (const socket of [near, far]) socket.unpipe().pause();
    },
    /** It is back, and has forgotten every connection. */
    restore() {
      isLost = false;
      for (const { near, far } of lines) {
        near.resetAndDestroy();
        far.destroy();
      }
    },
    stop() {
      for (const { near, far } of lines) for (const socket of [near, far]) socket.destroy();
      for (const server of servers.values()) server.close();
    },
  };
}
