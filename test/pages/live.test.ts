/*
 * Checks how a page keeps its socket to the server and how it plays the speech sent over it. The
 * browser is shared, but each test gets a new server, so sockets and requests are counted from
 * zero. The connection tests stop the page's clock and push it on by hand, while the speech test
 * runs in real time with silent clips. Its reports form one growing list, and each check starts
 * where the last one ended.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { silence } from '../silence.ts';
import { asFile, type ServedPages, servePages } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  server = await servePages();
  server.answer('POST /api/native-tts/event', () => ({ body: { ok: true } }));
});
afterEach(() => server.stop());

const hello = (buildId: string) => JSON.stringify({ type: 'hello', buildId, config: {} });

test('a connection that closes or falls silent is replaced, and a new build of the app reloads the page once', async () => {
  let build = 'one';
  // The build is read at the moment of connecting, so changing the variable is enough for the next
  // connection to announce another one.
  server.onSocket(socket => socket.send(hello(build)));
  const page = await browser.open('about:blank');
  let made = 0;
  let heard = 0;
  // Both counters are attached before the page loads: made counts the sockets opened, heard the
  // messages received.
  page.on('websocket', socket => {
    made += 1;
    socket.on('framereceived', () => ++heard);
  });
  await stopClock(page);
  await page.goto(`${server.address}/?profile=big`);
  await expect.poll(() => heard).toBe(1);
  const end = () => {
    for (const socket of server.sockets) socket.terminate();
  };

  end();
  // The clock stands still again while it opens.
  await expect.poll(() => page.clock.runFor(500).then(() => made)).toBe(2);
  await expect.poll(() => heard).toBe(2);

  // Thirty seconds of silence are still put up with. Only the time added by the next poll brings
  // the third socket.
  await pass(page, 30_000);
  expect(made).toBe(2);
  await expect.poll(() => page.clock.runFor(500).then(() => made)).toBe(3);
  await expect.poll(() => heard).toBe(3);
  expect(server.asked('/')).toHaveLength(1);

  build = 'two';
  end();
  await expect.poll(() => page.clock.runFor(500).then(() => server.asked('/').length)).toBe(2);
  // Three were heard before. The fourth told the old page of build "two", and the fifth greeted
  // the reloaded page.
  await expect.poll(() => heard).toBe(5);
  // The new page has heard "two" as well and must not load itself again.
  await pass(page, 30_000);
  expect(server.asked('/')).toHaveLength(2);
  expect(new URL(page.url()).search).toBe('?profile=big&_v=two');
});

test('a connection that neither opens nor fails gives way to a new one', async () => {
  const page = await browser.open('about:blank');
  await stopClock(page);
  await page.addInitScript(() => {
    const Real = WebSocket;
    // The first two sockets stay at "connecting" and never fire an event. The counter goes 2, 1,
    // 0, so the third try gets a real one, the only one the server can count.
    let dead = 2;
    const open = (address: string) => (dead-- > 0 ? { readyState: 0, close() {} } : new Real(address));
    window.WebSocket = new Proxy(Real, { construct: (_, [address]) => open(address) });
  });
  await page.goto(server.address);
  await expect.poll(() => page.clock.runFor(500).then(() => server.sockets.size)).toBe(1);
});

test('speech plays clip after clip, and the server hears of each end once, whatever became of it', async () => {
  // The short clip ends by itself, while the long one lasts until it is skipped or stopped.
  // Nothing is served for "missing".
  server.answer('GET /short.wav', () => asFile('short.wav', silence(0.2)));
  server.answer('GET /long.wav', () => asFile('long.wav', silence(30)));
  const reports = () =>
    server.asked('/api/native-tts/event').map(({ body }) => {
      // Only the part before the first colon is compared, so the details after it may vary.
      const { type, id, reason = '' } = body as Record<string, string>;
      return [type, id, reason.split(':')[0]].join(' ').trim();
    });
  const page = await browser.open(`${server.address}/?view=ttsaudio`);
  await expect.poll(() => server.sockets.size).toBe(1);

  const say = (id: string, file: string) =>
    server.send({ type: 'ttsAudio', engine: 'native', id, src: `/${file}.wav` });
  say('a', 'short');
  say('b', 'missing');
  say('c', 'long');
  say('d', 'long');
  await expect.poll(reports).toEqual([
    'started a',
    'ended a ended',
    // Whichever the browser tells first.
    expect.stringMatching(/^ended b (error|play\(\) rejected)$/),
    'started c',
  ]);
  server.send({ type: 'tts:control', action: 'skip' });
  await expect.poll(() => reports().slice(4)).toEqual(['ended c ended', 'started d']);
  say('e', 'short');
  // Stop ends d and also drops the waiting e, which gets no report: the next entry is the start of
  // f.
  server.send({ type: 'tts:control', action: 'stop' });
  await expect.poll(() => reports().slice(6)).toEqual(['ended d ended']);
  say('f', 'short');
  await expect.poll(() => reports().slice(7)).toEqual(['started f', 'ended f ended']);

  // Taken out of the queue before its turn.
  say('h', 'long');
  say('i', 'long');
  say('j', 'long');
  await expect.poll(() => reports().slice(9)).toEqual(['started h']);
  // The server took i out itself, so the page skips it without a report and j follows h.
  server.send({ type: 'tts:speechEnd', item: { id: 'i' }, reason: 'removed' });
  server.send({ type: 'tts:control', action: 'skip' });
  await expect.poll(() => reports().slice(9)).toEqual(['started h', 'ended h ended', 'started j']);

  // Of a line that several voices read.
  const part = (id: string, groupId: string) =>
    server.send({ type: 'ttsAudio', engine: 'native', id, groupId, src: '/long.wav' });
  // k1 and k2 belong to one line, so a single skip ends both. The waiting l is cleared without a
  // report, and m, sent after the clearing, is next.
  part('k1', 'k');
  part('k2', 'k');
  part('l', 'l');
  server.send({ type: 'tts:control', action: 'skip' });
  await expect.poll(() => reports().slice(12)).toEqual(['ended j ended', 'started k1']);
  server.send({ type: 'tts:control', action: 'clearPending' });
  part('m', 'm');
  server.send({ type: 'tts:control', action: 'skip' });
  await expect.poll(() => reports().slice(14)).toEqual(['ended k2 ended', 'ended k1 ended', 'started m']);
  // Otherwise m would hold up the next clip for thirty seconds.
  server.send({ type: 'tts:control', action: 'skip' });

  // In another browser, the chosen device has the same name and another id.
  await page.evaluate(() => {
    const cable = { kind: 'audiooutput', deviceId: 'here', label: 'Cable' } as MediaDeviceInfo;
    navigator.mediaDevices.enumerateDevices = async () => [cable];
    HTMLMediaElement.prototype.setSinkId = async id => void document.body.setAttribute('data-output', id);
  });
  // No device here has this id, so the page has to find "Cable" by its label and use the id
  // "here".
  const elsewhere = { sinkId: 'elsewhere', sinkLabel: 'Cable' };
  server.send({ type: 'ttsAudio', engine: 'native', id: 'g', src: '/short.wav', ...elsewhere });
  await page.waitForSelector('[data-output=here]', { state: 'attached' });
});
