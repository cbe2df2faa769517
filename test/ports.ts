import { createServer } from 'node:net';

// Below those that the system hands to whoever asks for any: nobody takes one between this look and its use. The files
// that run at the same time have different ones.
const FIRST = 17_000;
const EACH = 750;
const WORKERS = 20;

const first = FIRST + (Number(process.env.VITEST_POOL_ID ?? 0) % WORKERS) * EACH;
let next = Math.floor(Math.random() * EACH);

const isFree = (port: number) =>
  new Promise<boolean>(resolve => {
    const probe = createServer();
    probe.once('error', () => resolve(false));
    probe.listen(port, '127.0.0.1', () => probe.close(() => resolve(true)));
  });

export async function freePort() {
  for (;;) {
    const port = first + (next++ % EACH);
    if (await isFree(port)) return port;
  }
}
