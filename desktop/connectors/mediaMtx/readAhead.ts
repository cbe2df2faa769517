import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { PassThrough } from 'node:stream';

const HOST = '127.0.0.1';
/** For each reader: some twenty seconds of a stream. */
const HELD_BYTES = 16 * 2 ** 20;

/**
 * Stands between the media server and the FFmpegs that send its streams on, and holds what a slow line can't take yet.
 * The media server leaves out pictures instead, and forgets all that it holds once the stream ends.
 */
export function createReadAhead(port: number) {
  const sockets = new Set<Socket>();
  const sources = new Set<Socket>();
  function keep(socket: Socket) {
    sockets.add(socket);
    socket.on('close', () => sockets.delete(socket));
    // Each end shows in "close".
    socket.on('error', () => {});
  }

  const server = createServer(reader => {
    const source = connect(port, HOST);
    const held = new PassThrough({ highWaterMark: HELD_BYTES });
    for (const socket of [reader, source]) keep(socket);
    source.pipe(held).pipe(reader);
    sources.add(source);
    source.on('close', () => {
      sources.delete(source);
      held.end();
    });
    // It goes on to say how much it has read, to whoever is there.
    reader.on('data', words => source.writable && source.write(words));
    reader.on('close', () => source.destroy());
  });

  return {
    async open() {
      if (!server.listening) await once(server.listen(0, HOST), 'listening');
    },
    /** Null where it can't be had: the media server is there, too. */
    port() {
      const address = server.address();
      return address && typeof address === 'object' ? address.port : null;
    },
    /** The stream is over: its readers get what has come in until now, and nothing that follows. */
    cut() {
      for (const source of sources) source.destroy();
    },
    close() {
      for (const socket of sockets) socket.destroy();
      server.close();
    },
  };
}
