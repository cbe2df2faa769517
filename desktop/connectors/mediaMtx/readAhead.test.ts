/*
 * Runs the read-ahead thread between a fake media server and real sockets, to see what slow,
 * stalled and prompt readers get. `readFrom` starts the source first, since its port is what the
 * thread connects to, and returns a function that joins one more reader. The last test does
 * without it, because its source must live in another process.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { connect, createServer, type Socket } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { freePort } from '../../../test/ports.ts';
import { until } from '../../../test/until.ts';
import { createReadAhead } from './readAhead.ts';

/**
 * 12,000,000 bytes stay below the 32 MB (33,554,432 bytes) that one reader's queue may hold, so
 * the source can finish while its reader takes nothing.
 */
const STREAM = Buffer.alloc(12_000_000, 'pictures');

/** Reads ahead of whatever answers each reader so. Answers a new reader. */
async function readFrom(answer: (socket: Socket) => void) {
  const source = createServer(answer);
  await once(source.listen(0, '127.0.0.1'), 'listening');
  const readAhead = createReadAhead((source.address() as { port: number }).port);
  await readAhead.open();
  onTestFinished(async () => {
    await readAhead.close();
    source.close();
  });
  return () => connect(readAhead.port('main')!, '127.0.0.1');
}

test('who reads slowly gets all of a stream that is over, and the media server waits for nobody', async () => {
  let sent = false;
  const heard: string[] = [];
  const join = await readFrom(socket => {
    socket.on('data', words => heard.push(String(words)));
    socket.end(STREAM, () => {
      sent = true;
    });
  });

  const reader = join();
  reader.pause();
  reader.write('play');
  // Both directions are proven before the reader takes a byte: the source has handed over
  // everything, and "play" has travelled back to it.
  await until(() => sent && heard.join('') === 'play');
  let got = 0;
  reader.on('data', bytes => {
    // As FFmpeg does, also to a server that is gone.
    reader.write('read');
    got += bytes.length;
  });
  reader.resume();
  await once(reader, 'end');
  expect(got).toBe(STREAM.length);
});

test('platforms that stand still hold up nobody, and take no memory without end', async () => {
  // Ten stalled readers would need 400,000,000 bytes, far above the 64 MB shared by all queues, so
  // some sources must be paused. The eleventh still gets everything: a queue below 2 MB has room
  // whatever the others hold.
  const longer = Buffer.alloc(40_000_000, 'pictures');
  let whole = 0;
  const join = await readFrom(socket => {
    socket.on('error', () => {});
    socket.end(longer, () => whole++);
  });
  const still = Array.from({ length: 10 }, () => join().pause());
  onTestFinished(() => void still.map(socket => socket.destroy()));
  let got = 0;
  for await (const bytes of join()) got += bytes.length;
  expect(got).toBe(longer.length);
  // Each alone would have room for it.
  expect(whole).toBeLessThan(10);
});

test('viewers don’t wait while the app is busy', async () => {
  const from = await freePort();
  const readAhead = createReadAhead(from);
  await readAhead.open();
  onTestFinished(readAhead.close);
  // `execFileSync` blocks this process's event loop, so source and reader both live in the child.
  // Only a thread with its own loop can pass the bytes between them meanwhile.
  const mediaServerAndReader = `
    const { connect, createServer } = require('node:net');
    createServer(socket => socket.end('pictures')).listen(${from}, '127.0.0.1', () => {
      connect(${readAhead.port('main')}, '127.0.0.1').on('close', () => process.exit()).pipe(process.stdout);
    });`;
  // Nothing else runs here until that has ended.
  expect(execFileSync(process.execPath, ['-e', mediaServerAndReader], { timeout: 60_000 }).toString()).toBe(
    'pictures',
  );
});
