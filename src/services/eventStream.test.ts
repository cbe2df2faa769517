/*
 * Runs the page's services in a browser in remote mode, where the live connection is an
 * EventSource that behaves like a WebSocket. The server answers under the website's base, and the
 * page logs what its handlers see for one comparison at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../../test/browser.ts';
import { type ServedPages, serveGround } from '../../test/pages/serve.ts';

let browser: TestBrowser;
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
  server = await serveGround('services');
});
afterAll(async () => {
  await browser.stop();
  await server.stop();
});

test('shown by the website, a page reaches the PC through the base that the website names', async () => {
  server.answer('GET /pc/7/api/config', () => ({ body: { app: { version: '2.0.0' } } }));
  // The stream ends after one frame, as when the PC goes offline.
  server.answer('GET /pc/7/events', () => ({
    headers: { 'content-type': 'text/event-stream' },
    body: 'data: {"type":"chat"}\n\n',
  }));
  const page = await browser.open('about:blank');
  // Has to run before the page's own scripts, since the base is read once when the modules load.
  await page.addInitScript('globalThis.__SD_REMOTE__ = { base: "/pc/7" }');
  await page.goto(server.address);

  const seen = await page.evaluate(async () => {
    const { apiRequest, openEventStream } = window.services;
    const log: unknown[] = [await apiRequest('GET /api/config')];
    const stream = openEventStream();
    stream.send('nothing travels back');
    stream.onopen = () => log.push('open');
    stream.onmessage = ({ data }) => log.push(data);
    await new Promise<void>(resolve => {
      stream.onclose = ({ code }) => {
        log.push(code, stream.readyState);
        resolve();
      };
    });
    stream.close();

    const second = openEventStream();
    second.onclose = ({ code }) => log.push(code);
    second.close();
    second.close();
    return log;
  });
  // 1006 is the stream that broke off and 3 its closed state; closing it afterwards adds nothing.
  // The second stream logs 1000 once, though it is closed twice.
  expect(seen).toEqual([{ app: { version: '2.0.0' } }, 'open', '{"type":"chat"}', 1006, 3, 1000]);
});
