import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { Readable } from 'node:stream';

const HOST = '127.0.0.1';
const MB = 2 ** 20;
/** For one reader: some forty seconds of a stream. */
const MOST_BYTES = 32 * MB;
/** For all of them, be they two or twenty. */
const ALL_BYTES = 64 * MB;
/** Whoever is in time needs hardly anything, and must not suffer from those that stand still. */
const LEAST_BYTES = 2 * MB;

/** What waits for each reader. */
const queues = new Set<Readable>();
/** What is read from the media server, by the port at which it is handed on. */
const sources = new Map<number, Set<Socket>>();

function hasRoom({ readableLength }: Readable) {
  if (readableLength < LEAST_BYTES) return true;
  const all = [...queues].reduce((sum, one) => sum + one.readableLength, 0);
  return readableLength < MOST_BYTES && all < ALL_BYTES;
}

/** Hands on what the media server has at `from`. Answers where. */
export async function open(from: number) {
  const own = new Set<Socket>();
  const server = createServer(reader => {
    const source = connect(from, HOST);
    const queue = new Readable({ read() {} });
    const goOn = () => (hasRoom(queue) ? source.resume() : source.pause());
    // Each end shows in "close".
    for (const socket of [reader, source]) socket.on('error', () => {});
    source.on('data', bytes => {
      queue.push(bytes);
      goOn();
    });
    queue.on('data', goOn);
    queue.pipe(reader);
    queues.add(queue);
    own.add(source);
    source.on('close', () => {
      own.delete(source);
      queue.push(null);
    });
    // It goes on to say how much it has read, to whoever is there.
    reader.on('data', words => source.writable && source.write(words));
    reader.on('close', () => {
      queues.delete(queue);
      source.destroy();
    });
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
