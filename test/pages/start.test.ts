/*
 * Checks how a page gets from its address to its first drawing when answers are late, refused or
 * broken, and what it reports when something fails. One browser serves all tests, while a new
 * server for each keeps requests and reports of one test out of the next. A test tells the server
 * how to misbehave, opens a page, then reads from the server's log what was asked for or reported.
 * Where patience is tested, the page's clock is stopped and moved on by hand.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import type { CrashReport } from '#shared/contract/pages.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { pass, stopClock } from '../clock.ts';
import { asFile, type ServedPages, servePages } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  server = await servePages();
});
afterEach(() => server.stop());

/** Opens a page whose time stands still. */
async function openStopped(path: string) {
  // The clock is stopped on an empty page, because scripts of the real one could already have
  // started timers in real time.
  const page = await browser.open('about:blank');
  await stopClock(page);
  await page.goto(server.address + path);
  return page;
}

const crashes = () => server.asked('/api/log/crash').map(({ body }) => body as CrashReport);

test('a page is drawn while the server answers no question: a window before the streamer wonders', async () => {
  server.trouble('/api/language', { silent: true });
  server.trouble('/api/config', { silent: true });
  server.trouble(server.chunk('app'), { silent: true });
  const page = await openStopped('/');
  await pass(page, 4000);
  await page.getByText('Still loading…').waitFor();
  const overlay = await openStopped('/?view=Nothing');
  // An overlay holds back its words for longer than a window does: with its language unknown it is
  // still empty after 4 seconds, as the next test shows, and by 11 it speaks English.
  await pass(overlay, 11_000);
  await overlay.getByText("There's no overlay called “Nothing”").waitFor();
});

test('viewers read no English while a busy PC looks for their language', async () => {
  const found = Promise.withResolvers<void>();
  server.answer('GET /api/language', async () => {
    await found.promise;
    // Two different languages show which one counts: the overlay must end up in German, not in the
    // language of the app.
    return { body: { app: 'en', overlay: 'de' } };
  });
  const page = await openStopped('/?view=Nothing');
  await pass(page, 4000);
  expect(await page.locator('#root').innerText()).toBe('');
  found.resolve();
  // Its first question was given up meanwhile.
  await pass(page, 5000);
  await page.getByText('Es gibt kein Overlay namens „Nothing“').waitFor();
});

test('a page module that hangs counts as slow, not as lost, and is drawn when it comes after all', async () => {
  const arrival = Promise.withResolvers<void>();
  server.trouble(server.chunk('app'), { until: arrival.promise });
  const page = await openStopped('/');
  await pass(page, 4000);
  await page.getByText('Still loading…').waitFor();
  // count() looks once and doesn't wait. Before the wait for the loading text, an empty page would
  // pass this too.
  expect(await page.getByText("This page didn't load").count()).toBe(0);
  arrival.resolve();
  await page.getByRole('navigation').first().waitFor();
  expect(crashes()).toEqual([]);
});

/** Opened, asked whether the app is there, and reloaded. */
const ONE_RELOAD = 3;

test('a lost script is asked for again, then the page reloads once', async () => {
  const chunk = server.chunk('UnknownOverlayPage');
  server.answer(`GET ${chunk}`, () => {
    if (server.asked(chunk).length > 2) server.serveFile(chunk);
    return { status: 404 };
  });
  const page = await browser.open(`${server.address}/?view=nothing`);
  await page.getByText("There's no overlay called").waitFor();
  expect(server.asked('/')).toHaveLength(ONE_RELOAD);
  expect(crashes()).toEqual([]);
});

test('a script that is asked for while the app is closed comes once the app is back', async () => {
  const page = await browser.open('about:blank');
  const chunk = server.chunk('UnknownOverlayPage');
  let asked = 0;
  // The page itself arrives, and after that nothing until it has been asked for again.
  await page.route(`${server.address}/**`, route => {
    const { pathname } = new URL(route.request().url());
    if (pathname === '/') asked++;
    // Requests for the page are counted: the first passes, the second is refused, the third
    // passes. The chunk is refused until that third one has been made, so asking for the script
    // again and again can't succeed on its own. Everything else goes through.
    const closed = pathname === chunk ? asked < 3 : pathname === '/' && asked === 2;
    return closed ? route.abort() : route.fallback();
  });
  await page.goto(`${server.address}/?view=nothing`);
  await page.getByText("There's no overlay called").waitFor();
  // The opening, the check that failed and the one that got through make three; a fourth means the
  // page was asked for once more.
  expect(asked).toBeGreaterThan(3);
});

test('a broken build ends in a notice, not in a loop of reloads, and a later recovery finds the script', async () => {
  const chunk = server.chunk('app');
  server.trouble(chunk, { status: 404 });
  const page = await browser.open(server.address);
  await page.getByRole('alert').getByRole('button', { name: 'Reload' }).waitFor();
  await page.getByText("This page didn't load").waitFor();
  // Each recovery that fails adds a report.
  await expect
    .poll(() => crashes()[0])
    .toMatchObject({ kind: 'reactErrorBoundary', url: `${server.address}/` });

  // From here on the test reloads nothing: the navigation has to appear through the page's own
  // recovery, and the unchanged count below shows that this took no further reload.
  server.trouble(chunk, null);
  await page.getByRole('navigation').first().waitFor();
  expect(server.asked('/')).toHaveLength(ONE_RELOAD);
});

test.each([
  ['an overlay', '/?view=nothing', 'Overlay error', 4],
  ['a window of the app', '/', 'Something in the app broke', 3],
])(
  '%s that breaks on every draw is put back a few times and reports each',
  async (_, path, notice, times) => {
    const chunk = server.chunk('UnknownOverlayPage');
    server.answer(`GET ${chunk}`, () => asFile(chunk, 'export default () => { throw new Error("boom"); }'));
    const page = await browser.open('about:blank');
    await page.addInitScript(() => {
      // The main window measures itself whenever it is drawn.
      const fail = () => {
        throw new Error('boom');
      };
      Object.defineProperty(window, 'innerWidth', { get: fail });
    });
    await stopClock(page);
    await page.goto(server.address + path);
    // The pauses double: 1500, 3000, 6000 and, for the overlay, 12,000 ms. After each the page
    // draws again, breaks again and adds a report, except after the last, when the notice stays. A
    // report too many would keep the poll from matching.
    for (let reports = 1; reports <= times; reports++) {
      await expect.poll(crashes).toHaveLength(reports);
      await page.getByText(notice).waitFor();
      await pass(page, 1500 * 2 ** (reports - 1));
    }
    await pass(page, 60_000);
    await page.getByText(notice).waitFor();
    expect(crashes()).toHaveLength(times);
    expect(crashes()[0]).toMatchObject({ message: 'boom', source: 'ErrorBoundary' });
  },
);

test('errors outside of drawing are reported, but never by the thousand', async () => {
  // A new minute would allow as many again.
  const page = await openStopped('/');
  await page.evaluate(() => {
    const harmless = 'ResizeObserver loop completed with undelivered notifications.';
    window.dispatchEvent(new ErrorEvent('error', { message: harmless }));
    window.dispatchEvent(new ErrorEvent('error'));
    // The promise is a resolved one, because a rejected one would set off a genuine unhandled
    // rejection beside the made-up event.
    const rejection = { promise: Promise.resolve(), reason: new Error('nobody waits') };
    window.dispatchEvent(new PromiseRejectionEvent('unhandledrejection', rejection));
  });
  // Requests may overtake each other.
  await expect
    .poll(() => crashes().sort((a, b) => (a.kind < b.kind ? -1 : 1)))
    .toMatchObject([
      { kind: 'unhandledRejection', message: 'nobody waits', source: 'window.onunhandledrejection' },
      { kind: 'windowError', message: 'unknown error', extra: { filename: null, lineno: null } },
    ]);
  const more = await page.evaluate(() => {
    let sent = 0;
    // Counts instead of sending. The count is at least 1 when it is returned, so the page is told
    // that its report was accepted.
    navigator.sendBeacon = () => Boolean(++sent);
    for (let i = 0; i < 500; i++) window.dispatchEvent(new ErrorEvent('error', { message: `frame ${i}` }));
    return sent;
  });
  // The two reports from above count as well: 2 + 18 makes 20 within the minute, and the other 482
  // of the 500 are dropped.
  expect(more).toBe(18);
});

test('every socket of a page names the page, and answers the pre-stream check', async () => {
  const sockets: (string | null)[] = [];
  server.onSocket((_, address) => sockets.push(address.search));
  const page = await browser.open(`${server.address}/?view=unheard&goal=abc`);
  await page.evaluate(host => {
    new WebSocket(`ws://${host}/`);
    new WebSocket(`ws://${host}/?own=query`);
  }, server.address.slice(7));
  // A socket without a query gets the page's own, encoded as a single value; one that has a query
  // keeps it. They are sorted because either may connect first.
  await expect.poll(() => sockets.sort()).toEqual(['?client=view%3Dunheard%26goal%3Dabc', '?own=query']);

  // A chat line that merely names the check must get no answer: two sockets give two replies,
  // which leaves none for this message.
  server.send({ type: 'chat', message: { text: 'preflightPing' } });
  server.send({ type: 'preflightPing', id: 'pf-1' });
  await expect.poll(() => server.received.length).toBe(2);
  const pong = { type: 'preflightPong', id: 'pf-1', client: 'view=unheard&goal=abc' };
  expect(server.received.map(text => JSON.parse(text))).toEqual([pong, pong]);
});
