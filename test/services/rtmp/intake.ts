/*
 * Listens on the local machine for RTMP connections, plain or over TLS, and turns each into calls
 * of the given callbacks. Bytes of a connection pass through the handshake first, then through a
 * chunk reader that yields whole messages. Commands among them are answered here and decide
 * whether the client publishes or watches; the other messages of an admitted publisher go to
 * `onMedia`. What a connection has reached lives in the variables of `serve`, while the set of
 * open sockets is shared so that `stop` can end them.
 */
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

export interface Client {
  app: string;
  /** The stream key. */
  name: string;
  address: string;
  socket: Socket;
}

/** One that watches a stream. */
export interface Reader extends Client {
  /** `onSent`: the line has taken it. */
  send(message: Message, onSent?: () => void): void;
}

interface Options {
  port?: number;
  /** For RTMPS. */
  tls?: { key: string | Buffer; cert: string | Buffer };
  /** Lets it in, tells it why not, or hangs up without a word. */
  admit(publisher: Client): true | { refuse: string } | 'hang up';
  /** Pictures, sound and what is said about them. */
  onMedia(publisher: Client, message: Message): void;
  /** Without it, nobody can watch. */
  onReader?(reader: Reader): void;
  /** `error`: the line broke. */
  onGone(client: Client, error?: Error): void;
}

/**
 * Sent on stream 1, the number that `createStream` is answered with.
 */
const status = (level: 'status' | 'error', code: string, description: string) =>
  writeMessage(KIND.command, encode('onStatus', 0, null, { level, code, description }), { stream: 1 });

/** Takes in RTMP streams as a platform does: handshake, chunks, publish. */
export async function startIntake({ port = 0, tls, admit, onMedia, onReader, onGone }: Options) {
  const sockets = new Set<Socket>();

  function serve(socket: Socket) {
    const read = createChunkReader();
    // What has come of the handshake so far; null once it is over, and from then on bytes go
    // straight to the chunk reader.
    let greeting: Buffer | null = Buffer.alloc(0);
    let greeted = false;
    let app = '';
    let publisher: Client | null = null;
    let reader: Reader | null = null;
    let broke: Error | undefined;
    const answer = (id: AmfValue, ...values: AmfValue[]) =>
      socket.write(writeMessage(KIND.command, encode('_result', id, ...values)));

    const client = (name: string): Client => ({
      app,
      name,
      address: `${socket.remoteAddress}:${socket.remotePort}`,
      socket,
    });

    function publish(name: string) {
      const coming = client(name);
      const verdict = admit(coming);
      if (verdict === 'hang up') return void socket.destroy();
      if (verdict !== true) {
        return void socket.end(status('error', 'NetStream.Publish.BadName', verdict.refuse));
      }
      // Set only after admission, so a refused client neither reaches `onMedia` nor is reported to
      // `onGone`.
      publisher = coming;
      socket.write(status('status', 'NetStream.Publish.Start', 'Publishing.'));
    }

    function play(name: string) {
      if (!onReader) return void socket.destroy();
      socket.write(status('status', 'NetStream.Play.Start', 'Playing.'));
      reader = {
        ...client(name),
        send: ({ type, time, body }, onSent) =>
          void socket.write(writeMessage(type, body, { stream: 1, time }), onSent),
      };
      // Comes after the start status was written, so whatever the callback sends at once follows
      // it on the line.
      onReader(reader);
    }

    function command([name, id = 0, subject, ...values]: AmfValue[]) {
      if (name === 'connect') {
        // Kept for `client`, which copies it: `connect` has to come before `publish` or `play`, or
        // the app stays empty.
        app = String((subject as { app?: string }).app ?? '');
        socket.write(numberMessage(KIND.ackSize, 2_500_000));
        socket.write(numberMessage(KIND.bandwidth, 2_500_000, 2));
        // Must precede the answer: from here on the client accepts a long message in one chunk,
        // which is how `writeMessage` writes them.
        socket.write(chunkSizeMessage());
        const success = { level: 'status', code: 'NetConnection.Connect.Success', description: 'Connected.' };
        answer(id, { fmsVer: 'FMS/3,0,1,123', capabilities: 31 }, success);
      } else if (name === 'createStream') answer(id, null, 1);
      else if (name === 'publish') publish(String(values[0]));
      else if (name === 'play') play(String(values[0]));
      else if (name === 'deleteStream') socket.end();
    }

    /** Its half of the handshake comes in two parts, which mean nothing here. Ours is empty: it promises no digest. */
    function greet(bytes: Buffer): Buffer {
      greeting = Buffer.concat([greeting!, bytes]);
      // One version byte and the client's first 1536 bytes are enough to answer, and the client
      // may wait for that before it sends the rest. `greeted` keeps later pieces from being
      // answered again.
      if (!greeted && greeting.length > HANDSHAKE) {
        greeted = true;
        socket.write(
          Buffer.concat([Buffer.from([3]), Buffer.alloc(HANDSHAKE), greeting.subarray(1, 1 + HANDSHAKE)]),
        );
      }
      if (greeting.length < 1 + 2 * HANDSHAKE) return Buffer.alloc(0);
      // The handshake takes 1 + 2 * 1536 = 3073 bytes. If 3123 have come, the last 50 already
      // belong to chunks and must not be lost.
      const rest = greeting.subarray(1 + 2 * HANDSHAKE);
      greeting = null;
      return rest;
    }

    socket.on('data', bytes => {
      for (const message of read(greeting ? greet(bytes) : bytes)) {
        // Media from a client that was not admitted is dropped.
        if (message.type === KIND.command) command(decode(message.body));
        else if (publisher) onMedia(publisher, message);
      }
    });
    socket.on('error', error => {
      // Node emits "error" before "close", so the cause is kept here for `onGone`. Without a
      // listener, a broken line would throw.
      broke = error;
    });
    socket.on('close', () => {
      sockets.delete(socket);
      const gone = publisher ?? reader;
      if (gone) onGone(gone, broke);
    });
    sockets.add(socket);
  }

  const server = tls ? createTlsServer(tls, serve) : createPlainServer(serve);
  // A visitor that trusts no certificate of ours.
  server.on('tlsClientError', () => {});
  await new Promise<void>((resolve, reject) => {
    // A port that is taken rejects the start instead of leaving it waiting.
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });

  // Read back from the server, since port 0 lets the system choose a free one.
  return {
    port: (server.address() as { port: number }).port,
    async stop() {
      // `close` waits until the open connections have ended, so they are cut first.
      for (const socket of sockets) socket.destroy();
      await new Promise(resolve => server.close(resolve));
    },
  };
}
