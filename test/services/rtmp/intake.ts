import { randomBytes } from 'node:crypto';
import { createServer as createPlainServer, type Socket } from 'node:net';
import { createServer as createTlsServer } from 'node:tls';
import { type AmfValue, decode, encode } from './amf.ts';
import {
  chunkSizeMessage,
  createChunkReader,
  KIND,
  type Message,
  numberMessage,
  writeMessage,
} from './chunks.ts';

const HANDSHAKE = 1536;

export interface Publisher {
  app: string;
  /** The stream key. */
  name: string;
  address: string;
  socket: Socket;
}

interface Options {
  port?: number;
  /** For RTMPS. */
  tls?: { key: string | Buffer; cert: string | Buffer };
  /** Lets it in, tells it why not, or hangs up without a word. */
  admit(publisher: Publisher): true | { refuse: string } | 'hang up';
  /** Pictures, sound and what is said about them. */
  onMedia(publisher: Publisher, message: Message): void;
  onGone(publisher: Publisher): void;
}

const status = (level: 'status' | 'error', code: string, description: string) =>
  writeMessage(KIND.command, encode('onStatus', 0, null, { level, code, description }), 1);

/** Takes in RTMP streams as a platform does: handshake, chunks, publish. */
export async function startIntake({ port = 0, tls, admit, onMedia, onGone }: Options) {
  const sockets = new Set<Socket>();

  function serve(socket: Socket) {
    const read = createChunkReader();
    let greeting: Buffer | null = Buffer.alloc(0);
    let greeted = false;
    let app = '';
    let publisher: Publisher | null = null;
    const answer = (id: AmfValue, ...values: AmfValue[]) =>
      socket.write(writeMessage(KIND.command, encode('_result', id, ...values)));

    function publish(name: string) {
      const coming = { app, name, address: `${socket.remoteAddress}:${socket.remotePort}`, socket };
      const verdict = admit(coming);
      if (verdict === 'hang up') return void socket.destroy();
      if (verdict !== true) {
        return void socket.end(status('error', 'NetStream.Publish.BadName', verdict.refuse));
      }
      publisher = coming;
      socket.write(status('status', 'NetStream.Publish.Start', 'Publishing.'));
    }

    function command([name, id = 0, subject, ...values]: AmfValue[]) {
      if (name === 'connect') {
        app = String((subject as { app?: string }).app ?? '');
        socket.write(numberMessage(KIND.ackSize, 2_500_000));
        socket.write(numberMessage(KIND.bandwidth, 2_500_000, 2));
        socket.write(chunkSizeMessage());
        const success = { level: 'status', code: 'NetConnection.Connect.Success', description: 'Connected.' };
        answer(id, { fmsVer: 'FMS/3,0,1,123', capabilities: 31 }, success);
      } else if (name === 'createStream') answer(id, null, 1);
      else if (name === 'publish') publish(String(values[0]));
      else if (name === 'deleteStream') socket.end();
    }

    /** Its half of the handshake comes in two parts, which mean nothing here. */
    function greet(bytes: Buffer): Buffer {
      greeting = Buffer.concat([greeting!, bytes]);
      if (!greeted && greeting.length > HANDSHAKE) {
        greeted = true;
        socket.write(
          Buffer.concat([Buffer.from([3]), randomBytes(HANDSHAKE), greeting.subarray(1, 1 + HANDSHAKE)]),
        );
      }
      if (greeting.length < 1 + 2 * HANDSHAKE) return Buffer.alloc(0);
      const rest = greeting.subarray(1 + 2 * HANDSHAKE);
      greeting = null;
      return rest;
    }

    socket.on('data', bytes => {
      for (const message of read(greeting ? greet(bytes) : bytes)) {
        if (message.type === KIND.command) command(decode(message.body));
        else if (publisher) onMedia(publisher, message);
      }
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      sockets.delete(socket);
      if (publisher) onGone(publisher);
    });
    sockets.add(socket);
  }

  const server = tls ? createTlsServer(tls, serve) : createPlainServer(serve);
  // A visitor that trusts no certificate of ours.
  server.on('tlsClientError', () => {});
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });

  return {
    port: (server.address() as { port: number }).port,
    async stop() {
      for (const socket of sockets) socket.destroy();
      await new Promise(resolve => server.close(resolve));
    },
  };
}
