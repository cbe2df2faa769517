/*
 * Runs the usage reports in a real browser, on a page whose clock is moved by hand. Each test acts
 * through window.services and then reads what reached the server. The page's clock stands still
 * but requests take real time, so arrivals are polled for.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import type { UsageEvent } from '#shared/contract/pages.ts';
import { startBrowser, type TestBrowser } from '../../test/browser.ts';
import { pass, stopClock } from '../../test/clock.ts';
import { type ServedPages, serveGround } from '../../test/pages/serve.ts';

let browser: TestBrowser;
let server: ServedPages;
let page: Page;

beforeAll(async () => {
  browser = await startBrowser();
  server = await serveGround('services');
});
afterAll(async () => {
  await browser.stop();
  await server.stop();
});

/**
 * The clock is stopped on a blank page first, so that the reports' code starts under it. Requests
 * of the test before are dropped, or they would count as batches of this one.
 */
async function open(path = '/') {
  server.requests.length = 0;
  page = await browser.open('about:blank');
  await stopClock(page);
  await page.goto(server.address + path);
}
beforeEach(() => open());

const view = (path: string, label?: string) =>
  page.evaluate(([path, label]) => window.services.trackPageView(path!, label), [path, label]);
/**
 * One list of events for each request, read anew at every call, as polling needs.
 */
const batches = () =>
  server.asked('/api/usage/events').map(({ body }) => (body as { events: UsageEvent[] }).events);

test('a view counts only the time in which somebody looked', async () => {
  await view('home', 'Home');
  await pass(page, 3000);
  await page.evaluate(() => window.dispatchEvent(new Event('blur')));
  await pass(page, 5000);
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await pass(page, 1000);
  await view('chat');
  await pass(page, 15_000);
  // 3000 ms before the blur and 1000 after the focus make 4000; the 5000 between don't count.
  // Opening "chat" ends "home" and starts the 15 seconds until sending.
  await expect.poll(batches).toMatchObject([[{ kind: 'view', path: 'home', label: 'Home', ms: 4000 }]]);

  // The last view leaves with the page, as JSON that the server can read.
  await page.goto('about:blank');
  await expect.poll(batches).toHaveLength(2);
  expect(batches()[1]).toMatchObject([{ kind: 'view', path: 'chat', label: 'chat', ms: 15_000 }]);
});

test('clicks are counted by the name of their control, without what the streamer typed', async () => {
  const long = 'long '.repeat(20).trim();
  await page.setContent(`
    <button id="a" aria-label="Save now">x</button>
    <div role="option" id="b"><b>  First
      line </b><i hidden>hidden</i></div>
    <a id="c">no address</a>
    <form><input type="password"><button type="button" id="d">Sign in</button></form>
    <div data-usage-ignore><button id="e">Secret</button></div>
    <button id="f">${long}</button>
    <div role="option" id="g">My secret project<small>Save now</small></div>
    <button id="h">Delete (My secret project)?</button>
    <span id="name">Sound</span><button id="i" aria-labelledby="name">My secret project</button>`);
  // Opening a view puts up the click listener, and without a view no click counts.
  await view('home');
  await page.evaluate(
    texts => {
      // The app's own texts pass through t before the clicks. "My secret project" never does, and
      // must not turn up in a label, though "{name}" alone is among the texts.
      for (const text of texts) window.services.t(text, { name: 'x' });
      for (const id of 'abcdefghi') document.getElementById(id)!.click();
      // Five clicks have counted by now, so 55 of these 70 fill the view's limit of 60.
      for (let i = 0; i < 70; i++) document.getElementById('a')!.click();
    },
    ['{name}', 'Delete ({name})?', 'Save now', 'First line', 'Sign in', 'Secret', 'Sound', long],
  );
  await pass(page, 15_000);
  await expect.poll(batches).toHaveLength(1);
  const labels = batches()[0]!.map(({ label }) => label);
  // Nothing comes from c (no href), d (a password in its form), e (ignored) or g (no words of the
  // app). The long name has 99 letters and spaces, and is cut to 59 and an ellipsis. The last
  // entry is the first of the 70 clicks.
  expect(labels.slice(0, 6)).toEqual([
    'Save now',
    'First line',
    `${'long '.repeat(12).slice(0, 59)}…`,
    'Delete ({name})?',
    'Sound',
    'Save now',
  ]);
  expect(labels).toHaveLength(60);
});

test('a long silence of the server costs the oldest events, never more than a batch at a time', async () => {
  await page.evaluate(() => {
    for (let i = 1; i <= 450; i++) window.services.trackSetupStep(`step ${i}`);
  });
  await pass(page, 15_000);
  await expect.poll(batches).toHaveLength(1);
  expect(batches()[0]).toHaveLength(200);
  // Of 450 steps the buffer keeps the newest 400, from 51 on, and a batch takes the first 200 of
  // those.
  expect(batches()[0]![0]).toMatchObject({ detail: 'step 51' });
});

test('an overlay reports nothing', async () => {
  // Whether a page reports is settled once, when its code loads, so the address has to be opened
  // anew.
  await open('/?obs=1');
  await view('home');
  await view('chat');
  await pass(page, 60_000);
  await page.goto('about:blank');
  expect(batches()).toEqual([]);
});
