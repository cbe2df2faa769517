import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { PassThrough } from 'node:stream';

const HOST = '127.0.0.1';
/** For each reader: some twenty seconds of a stream. */
const HELD_BYTES = 16 * 2 ** 20;

/** What is read from the media server, by the port at which it is handed on. */
const sources = new Map<number, Set<Socket>>();

/** Hands on what the media server has at `from`. Answers where. */
export async function open(from: number) {
  const own = new Set<Socket>();
  const server = createServer(reader => {
    const source = connect(from, HOST);
    const held = new PassThrough({ highWaterMark: HELD_BYTES });
    // Each end shows in "close".
    for (const socket of [reader, source]) socket.on('error', () => {});
    source.pipe(held).pipe(reader);
    own.add(source);
    source.on('close', () => {
      own.delete(source);
      held.end();
    });
    // It goes on to say how much it has read, to whoever is there.
    reader.on('data', words => source.writable && source.write(words));
    reader.on('close', () => source.destroy());
  });
  await once(server.listen(0, HOST), 'listening');
  const { port } = server.address() as AddressInfo;
  sources.set(port, own);
  return port;
}

/** Its readers get what has come in until now, and nothing that follows. */
export function cut(port: number) {
  for (const source of sources.get(port) ?? []) source.destroy();
}

/** Answers never, and fails with the thread. */
export const stay = () => new Promise<never>(() => {});
