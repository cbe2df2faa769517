/*
 * Measures how many chat lines a second a hub passes on to ten connected pages, how late they
 * arrive and whether its heap grows. The pages live in a worker, which loads this same module and
 * answers by messages: first that all are open, then, for each round, the moment when the last
 * page has seen the closing frame. The main thread sends lines, ends with that frame and subtracts
 * its own starting time. A plain ws loop gets the same treatment, for a rate to compare with.
 */
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { type WebSocket, WebSocketServer } from 'ws';
import type { ChatLine } from '../src/shared/records.ts';
import { startHub } from '../test/hub.ts';
import type { Measure } from './run.ts';

const PAGES = 10;
export const LINES = 10_000;
/** An hour of a very busy chat. */
const HOUR = 200_000;
/** Lines come in bursts, and the sockets need their turn in between. */
const BURST = 100;

const WORDS =
  'that was so close wait what lol how did you even do that again please the overlay looks great'.split(' ');
const PLATFORMS = ['twitch', 'twitch', 'youtube', 'tiktok', 'kick'] as const;

/** What the connectors hand over: names, roles, badges, emotes, ids. */
export function makeLine(index: number): ChatLine {
  const platform = PLATFORMS[index % PLATFORMS.length]!;
  // As 7 and 2000 share no factor, 2000 different viewers write before the first one returns.
  const viewer = `viewer_${(index * 7) % 2000}`;
  const text = Array.from(
    { length: 4 + (index % 9) },
    (_, word) => WORDS[(index + word) % WORDS.length],
  ).join(' ');
  return {
    platform,
    user: viewer,
    userName: viewer,
    userId: platform === 'tiktok' ? undefined : String(100_000 + ((index * 7) % 2000)),
    messageId: `3f1c9a52-77aa-4c1e-9d7e-${index}`,
    role: index % 10 === 0 ? 'sub' : null,
    avatarUrl: `https://pictures.example/${viewer}/300x300.png`,
    text,
    fragments: [
      { type: 'text', text: `${text} ` },
      { type: 'emote', text: 'Kappa', url: 'https://pictures.example/emotes/25/1.0' },
    ],
    badges: [{ set_id: 'subscriber', id: '12', url: 'https://pictures.example/badges/subscriber/12.png' }],
    isSubscriber: index % 10 === 0,
    isModerator: false,
    timestamp: Date.now(),
  };
}

/**
 * Ends a round. The worker searches for exactly these bytes, so if the hub wrote this frame in any
 * other way, the wait for the answer would not end.
 */
const LAST_FRAME = '{"type":"clear"}';

/** The pages stand in a thread of their own, as real ones run in processes of their own. They only read. */
async function openPages(port: number) {
  let finished = 0;
  const open = async () => {
    const socket: Socket = connect(port, '127.0.0.1');
    // The request offers no compression, so the text of a frame can be found in the raw bytes
    // without decoding anything.
    socket.write(
      `GET / HTTP/1.1\r\nHost: 127.0.0.1:${port}\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n` +
        'Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n',
    );
    await once(socket, 'data');
    const reach = LAST_FRAME.length - 1;
    let tail = '';
    socket.on('data', data => {
      // A chunk may end in the middle of the frame. The last 15 bytes so far and the first 15 of
      // the new chunk show a frame of 16 that was cut in two; neither part can hold a whole one,
      // so none is counted again.
      const seam = tail + data.subarray(0, reach).toString('latin1');
      tail = (tail + data.subarray(-reach).toString('latin1')).slice(-reach);
      if (!seam.includes(LAST_FRAME) && !data.includes(LAST_FRAME)) return;
      // The count runs on over the rounds: the 10th sighting reports the first round, the 20th the
      // second. A round therefore has to be over before the next one begins.
      if (++finished % PAGES === 0) parentPort?.postMessage(Number(process.hrtime.bigint()));
    });
  };
  await Promise.all(Array.from({ length: PAGES }, open));
  parentPort?.postMessage('open');
}

export async function withPages(port: number) {
  const worker = new Worker(new URL(import.meta.url), { workerData: port });
  // Takes the message that the pages are open, which would otherwise pass for the first round's
  // time.
  await once(worker, 'message');
  return worker;
}

const turn = () => new Promise(resolve => setImmediate(resolve));

/** Milliseconds from the first line to the moment when the last page has the last one. */
export async function time(worker: Worker, send: (index: number) => void, end: () => void) {
  // Listens before anything is sent, so that the answer cannot slip by.
  const done = once(worker, 'message');
  // Both threads read the same monotonic clock of the process, which makes their nanoseconds
  // comparable.
  const start = Number(process.hrtime.bigint());
  for (let index = 0; index < LINES; index++) {
    send(index);
    if (index % BURST === 0) await turn();
  }
  end();
  const [at] = await done;
  return (at - start) / 1e6;
}

/**
 * With an even count it is the upper of the middle two: 3 for 1, 2, 3 and 4. Needs at least one
 * value.
 */
export const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
export const perSecond = (ms: number) => Math.round(LINES / (ms / 1000));

async function startBare() {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false });
  await once(server, 'listening');
  server.on('connection', (socket: WebSocket) => socket.send('{}'));
  const send = (text: string) => {
    for (const socket of server.clients) socket.send(text);
  };
  return { server, send, port: (server.address() as { port: number }).port };
}

async function measureRate(): Promise<Measure[]> {
  const { hub, port, stop } = await startHub();
  const bare = await startBare();
  const hubPages = await withPages(port);
  const barePages = await withPages(bare.port);
  const rates = { hub: [] as number[], bare: [] as number[] };
  // In turns, so that a busy moment of the machine meets both; the first round only warms up.
  for (let round = 0; round < 6; round++) {
    // Made before the clock starts, so that inventing lines costs the hub nothing.
    const lines = Array.from({ length: LINES }, (_, index) => makeLine(index));
    rates.hub.push(
      await time(
        hubPages,
        index => hub.onChat(lines[index]!),
        () => hub.broadcast('clear', {}),
      ),
    );
    // Turned into JSON outside the measured time too: the bare loop pays for sending alone.
    const texts = lines.map(message => JSON.stringify({ type: 'chat', message }));
    rates.bare.push(
      await time(
        barePages,
        index => bare.send(texts[index]!),
        () => bare.send(LAST_FRAME),
      ),
    );
  }
  await Promise.all([hubPages.terminate(), barePages.terminate()]);
  bare.server.close();
  await stop();
  const [own, plain] = [median(rates.hub.slice(1)), median(rates.bare.slice(1))];
  // Both are milliseconds for the same number of lines, so the bare time goes on top: 300 ms
  // against the hub's 400 ms is a share of 75 %.
  const share = Math.round((plain / own) * 100);
  return [
    { what: `chat lines a second to ${PAGES} pages`, result: `${perSecond(own)}` },
    { what: 'the same bytes from a bare ws loop', result: `${perSecond(plain)}` },
    { what: 'share of the bare rate', result: `${share} %`, goal: 'at least 60 %', ok: share >= 60 },
  ];
}

async function measureDelay(): Promise<Measure> {
  const { hub, port, stop } = await startHub();
  const pages = await withPages(port);
  const delays: number[] = [];
  for (let index = 0; index < 150; index++) {
    const done = once(pages, 'message');
    const start = Number(process.hrtime.bigint());
    hub.onChat(makeLine(index));
    // It follows the line to every page, so its arrival is the latest that the line's can be.
    hub.broadcast('clear', {});
    const [at] = await done;
    delays.push((at - start) / 1e6);
    // A pause of 20 ms after each line keeps the rate at 50 a second or a little below, and lets
    // each line travel alone.
    await new Promise(resolve => setTimeout(resolve, 20));
  }
  await pages.terminate();
  await stop();
  const usual = median(delays);
  // The slow ones are shown too, but they tell more about what else the machine was doing.
  const slow = delays.toSorted((a, b) => a - b)[Math.floor(delays.length * 0.95)]!;
  const result = `${usual.toFixed(2)} ms (95 %: ${slow.toFixed(2)})`;
  return { what: 'delay to the last page at 50 lines a second', result, goal: 'under 2 ms', ok: usual < 2 };
}

async function measureHeap(): Promise<Measure> {
  const { hub, port, stop } = await startHub();
  const pages = await withPages(port);
  const pass = async (from: number, to: number) => {
    for (let index = from; index < to; index++) {
      // Lines are made one by one here, as a list of them all would itself lie on the heap that is
      // measured.
      hub.onChat(makeLine(index));
      if (index % BURST === 0) await turn();
    }
    await new Promise(resolve => setTimeout(resolve, 500));
    // Exists only if Node was started with --expose-gc; otherwise the figure may include garbage.
    globalThis.gc?.();
    return process.memoryUsage().heapUsed / 1024 / 1024;
  };
  // The first 10,000 lines fill whatever the hub keeps, so that the growth afterwards comes from
  // the 200,000 that follow.
  const before = await pass(0, 10_000);
  const growth = (await pass(10_000, 10_000 + HOUR)) - before;
  await pages.terminate();
  await stop();
  return {
    what: `heap after ${HOUR.toLocaleString('en')} more lines`,
    result: `${growth >= 0 ? '+' : ''}${growth.toFixed(1)} MB`,
    goal: 'where it was',
    ok: growth < 2,
  };
}

export async function run(): Promise<Measure[]> {
  // One after the other, so that no measurement takes processor time from the next.
  return [...(await measureRate()), await measureDelay(), await measureHeap()];
}

// The worker's way in. It stands last because openPages needs constants from above, which have to
// be set by then.
if (!isMainThread) await openPages(workerData);
