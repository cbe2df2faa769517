/*
 * Checks which language a small test page speaks while the server changes its answer to
 * /api/language. speak sets that answer, and a settings message over the socket makes the page ask
 * again. The number in brackets at the end of the text grows with each drawing, so a needless one
 * shows. The tests share one server, whose list of requests has to be emptied before they are
 * counted.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type ServedPages, serveGround } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
  server = await serveGround('language');
});
afterAll(async () => {
  await browser.stop();
  await server.stop();
});

const speak = (app: string, when?: Promise<unknown>) =>
  server.answer('GET /api/language', async () => {
    // Each handler keeps its own language and promise, so a question that is held back still gets
    // "fr" after speak has moved on to "pl".
    await when;
    return { body: { app, overlay: 'en' } };
  });

test('a page whose first question got no answer still finds its language', async () => {
  speak('de');
  server.trouble('/api/language', { silent: true });
  const page = await browser.open(server.address);
  await page.getByText('Go live').waitFor();
  server.trouble('/api/language', null);
  await page.getByText('Live gehen').waitFor();
  await page.context().close();
  server.requests.length = 0;
});

test('a page follows the settings into another language, and only the newest choice counts', async () => {
  speak('de');
  // The wait begins before the page opens, and no message is sent until the socket is there to
  // carry it.
  const connected = server.nextSocket();
  const page = await browser.open(server.address);
  await connected;
  const text = page.locator('p');
  await expect
    .poll(() => text.textContent())
    .toBe('Live gehen, Speichern, Übertragung, 1 Person sieht zu (1)');
  // One request for each part, however many files it has.
  const catalogs = server.requests.filter(({ path }) => /\/\w+-(app|common|overlay)-/.test(path));
  // The slice cuts eight characters before the name and twelve after it, leaving language and
  // part. A part fetched twice would be listed twice.
  expect(catalogs.map(({ path }) => path.slice(8, -12)).sort()).toEqual(['de-app', 'de-common']);

  // Saves that leave the language as it is draw nothing anew.
  server.send({ type: 'settings', settings: {} });
  await expect.poll(() => server.asked('/api/language').length).toBe(2);

  // The answer to an older save may come last.
  const { promise: late, resolve: arrive } = Promise.withResolvers<void>();
  speak('fr', late);
  server.send({ type: 'settings', settings: {} });
  // The third question has to reach the "fr" handler before speak replaces it, or no late answer
  // would exist.
  await expect.poll(() => server.asked('/api/language').length).toBe(3);
  speak('pl');
  server.send({ type: 'settings', settings: {} });
  await expect.poll(() => text.textContent()).toBe('Go live, Zapisz, Stream, 1 widz (2)');
  expect(await page.evaluate(() => document.documentElement.lang)).toBe('pl');

  // Had it counted, the texts would have been drawn once more in between.
  const [answered] = await Promise.all([page.waitForResponse('**/api/language'), arrive()]);
  await answered.finished();
  speak('de');
  server.send({ type: 'settings', settings: {} });
  await expect
    .poll(() => text.textContent())
    .toBe('Live gehen, Speichern, Übertragung, 1 Person sieht zu (3)');

  // There are no Russian texts: a Russian voice would read English ones.
  speak('ru');
  server.send({ type: 'settings', settings: {} });
  await expect.poll(() => text.textContent()).toMatch(/^Go live, Save/);
  expect(await page.evaluate(() => document.documentElement.lang)).toBe('en');
});

test('what a page puts on stream is worded for the viewers', async () => {
  server.answer('GET /api/language', () => ({ body: { app: 'de', overlay: 'pl' } }));
  const page = await browser.open(server.address);
  await page.getByText('Speichern').waitFor();
  await expect.poll(() => page.evaluate("viewerWords.t('Save')")).toBe('Zapisz');
});
