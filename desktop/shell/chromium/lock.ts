import { createHash } from 'node:crypto';
import { rmSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Secrets } from '../types.ts';

const ACCEPTED = 'ok';
const LONGEST_MESSAGE = 1_000_000;
const PATIENCE_MS = 10_000;

/** Linux forgets an abstract name with its process, so nothing stale survives a kill. */
function addressFor(folder: string) {
  const name = `sendaro-${createHash('sha256').update(folder).digest('hex').slice(0, 32)}`;
  if (process.platform === 'linux') return `\0${name}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  return join(tmpdir(), `${name}.sock`);
}

interface Deps {
  /** Any user of this computer can reach the socket; only a sealed message comes from this one. */
  secrets: Pick<Secrets, 'seal' | 'open'>;
  onHandOver: (argv: string[]) => void;
}

/** One running copy per user data folder. */
export function createLock({ secrets, onHandOver }: Deps) {
  let server: Server | null = null;
  let closing = false;

  function receive(socket: Socket) {
    let text = '';
    socket.setTimeout(2000, () => socket.destroy());
    socket.on('error', () => {});
    socket.setEncoding('utf8').on('data', chunk => {
      text += chunk;
      if (text.length > LONGEST_MESSAGE) socket.destroy();
      if (!text.endsWith('\n')) return;
      // A copy that is ending says nothing: the new launch waits for the lock and starts afresh.
      if (closing) return socket.destroy();
      try {
        const argv: unknown = JSON.parse(secrets.open(text));
        socket.end(ACCEPTED);
        onHandOver((argv as unknown[]).map(String));
      } catch {
        console.warn('[app] a message that no launch of this user sent was ignored');
        socket.destroy();
      }
    });
  }

  function listen(address: string) {
    const candidate = createServer(receive);
    return new Promise<boolean>((resolve, reject) => {
      candidate.once('error', (error: NodeJS.ErrnoException) =>
        error.code === 'EADDRINUSE' ? resolve(false) : reject(error),
      );
      candidate.listen(address, () => {
        server = candidate;
        candidate.unref();
        resolve(true);
      });
    });
  }

  /** "gone" when nobody answers behind the name any more. */
  function handOver(address: string, argv: string[]) {
    const message = `${secrets.seal(JSON.stringify(argv))}\n`;
    return new Promise<'accepted' | 'silent' | 'gone'>(resolve => {
      let answer = '';
      const socket = connect(address);
      socket.setTimeout(3000, () => socket.destroy());
      socket.once('connect', () => socket.write(message));
      socket.once('error', (error: NodeJS.ErrnoException) =>
        resolve(error.code === 'ECONNREFUSED' || error.code === 'ENOENT' ? 'gone' : 'silent'),
      );
      socket.setEncoding('utf8').on('data', text => {
        answer += text;
      });
      socket.once('close', () => resolve(answer === ACCEPTED ? 'accepted' : 'silent'));
    });
  }

  return {
    async takeLock(folder: string, argv: string[]) {
      const address = addressFor(folder);
      const deadline = Date.now() + PATIENCE_MS;
      while (Date.now() < deadline) {
        if (await listen(address)) return true;
        const outcome = await handOver(address, argv);
        if (outcome === 'accepted') return false;
        if (outcome === 'gone' && process.platform === 'darwin') rmSync(address, { force: true });
        await wait(100);
      }
      console.warn('[app] the running copy of Sendaro does not answer');
      return false;
    },
    /** From now on, launches wait for this copy's end in place of waking it. */
    beginEnd() {
      closing = true;
    },
    release() {
      server?.close();
      server = null;
    },
  };
}
