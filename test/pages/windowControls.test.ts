/*
 * Tries controls of the app's window on a page made for them, with a server that answers as each
 * test says. The browser is shared, while server, `settings` and `isLive` start anew for each
 * test. The last two are read when a page asks for its config or opens its socket, so a test sets
 * them before it opens the page. Results are read from the page, from its `window.events` or from
 * the requests that the server has kept.
 */
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { DEFAULTS } from '#shared/settings/index.ts';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type ServedPages, serveGround } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;
let settings: typeof DEFAULTS.settings;
let isLive: boolean;

beforeAll(async () => {
  browser = await startBrowser();
});
afterAll(() => browser.stop());
beforeEach(async () => {
  // Copies the top level only. A nested group has to be replaced as a whole, as the VR test does,
  // since a change inside it would reach `DEFAULTS` and the other tests.
  settings = { ...DEFAULTS.settings };
  isLive = false;
  server = await serveGround('windowControls');
  server.answer('GET /api/config', () => ({ body: { settings } }));
  server.onSocket(socket =>
    socket.send(
      JSON.stringify({
        type: 'hello',
        buildId: 'one',
        config: {
          settings,
          // A session outlives its stream by some minutes.
          liveState: { platforms: { kick: { live: isLive } }, session: { active: true }, stream: {} },
        },
      }),
    ),
  );
});
afterEach(() => server.stop());

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const events = (page: Page) => page.evaluate(() => window.events);

test('the setup list leads to each step, and keeps what was put off within reach', async () => {
  const page = await browser.open(server.address);
  const face = button(page, /^Setup/);
  const panel = page.getByRole('dialog', { name: 'Setup' });
  await face.click();
  // `nth` counts from 0, so this puts off the third step.
  await panel.getByRole('button', { name: 'Not now' }).nth(2).click();
  await panel.getByRole('heading', { name: 'Skipped' }).waitFor();
  // With one step put off, two are left to set up. Bringing it back makes three again, so `nth(2)`
  // below finds it.
  expect(await panel.getByRole('button', { name: 'Set up' }).count()).toBe(2);
  await panel.getByRole('button', { name: 'Bring back' }).click();
  await panel.getByRole('button', { name: 'Set up' }).nth(2).click();

  // The panel closes itself when a step is chosen, so it is opened anew for each. Waiting until it
  // is gone keeps the next press on `face` from meeting the old one.
  await panel.waitFor({ state: 'detached' });
  await face.click();
  await panel.getByRole('button', { name: 'Run' }).click();
  await panel.waitFor({ state: 'detached' });
  await face.click();
  await panel.getByRole('button', { name: 'See it work' }).click();
  // The whole list is compared, in order. Putting a step off and bringing it back leave no entry.
  await expect.poll(() => events(page)).toEqual(['tab musicSetup', 'tab home', 'preflight', 'resume']);
});

test('signing out is asked first, and tells when it did not work', async () => {
  const page = await browser.open(server.address);
  // The first press only asks, the second confirms and fails. The press after the message then
  // signs out without asking again.
  for (const _ of ['asks', 'fails']) await button(page, 'Sign out').click();
  await page.getByText("Couldn't sign out. Try again.").waitFor();
  await button(page, 'Sign out').click();
  await page.getByText('Sign in here').waitFor();
});

// Each row gives the outcome, words for the title and a step that prepares the state. The first
// row changes nothing and is the one case in which the setup opens.
test.each([
  ['opens', 'who has not done it', () => {}],
  ['stays away', 'who is live', () => (isLive = true)],
  ['stays away', 'whose speech comes from elsewhere', () => (settings.ttsEngine = 'speakerbot')],
])('the read-aloud setup %s at the first visit of somebody %s', async (expected, _, prepare) => {
  // Has to come before the page is opened, because the config and the greeting carry these values.
  prepare();
  const page = await browser.open(server.address);
  const setup = button(page, 'Close its setup');
  await button(page, 'Visit read-aloud').click();
  await button(page, 'Leave read-aloud').waitFor();
  await expect.poll(() => setup.count()).toBe(expected === 'opens' ? 1 : 0);
  // The rest is about a setup that did open: once closed, it stays closed at the next visit.
  if (expected !== 'opens') return;
  await setup.click();
  await button(page, 'Leave read-aloud').click();
  await button(page, 'Visit read-aloud').click();
  expect(await setup.count()).toBe(0);
});

test('locked tests are drawn in the preview, and in docks, which have none, they are refused', async () => {
  // Only the path of the preview gets an answer here; the one for real test events must not be
  // asked at all.
  server.answer('POST /api/simulate/preview/supporter', () => ({ body: { ok: true } }));
  const docks = await browser.open(`${server.address}/?view=docks`);
  await button(docks, 'Try it').click();
  await expect.poll(() => button(docks, 'Raid').isDisabled()).toBe(true);
  const page = await browser.open(server.address);
  await page
    .getByText('Tests are locked, so tests are drawn in this preview only.')
    .waitFor({ state: 'attached' });
  await button(page, 'Try it').click();
  await button(page, 'Raid').click();
  await expect.poll(() => server.asked('/api/simulate/preview/supporter').length).toBe(1);
  // Looks through the requests of both pages, the docks included.
  expect(server.requests.filter(({ path }) => path === '/api/simulate/event')).toEqual([]);
});

test('a live panel shows the newest of what it asked for and what frames told', async () => {
  const goals = (current: number) => ({ body: { items: [{ id: 'a', current }] } });
  // Holds back the answer to the first question until `arrive` is called, so that a frame can
  // overtake it.
  const { promise: late, resolve: arrive } = Promise.withResolvers<void>();
  server.answer('GET /api/goals', () => late.then(() => goals(1)));
  const page = await browser.open(server.address);
  const panel = page.getByLabel('Goals');
  // The smaller of the two is 1 only when the question has been asked and a socket is open.
  await expect.poll(() => Math.min(server.asked('/api/goals').length, server.sockets.size)).toBe(1);
  // Until it is there: the socket of the page before may have been the one that was open.
  const tell = () => {
    // Sent again with each try. The title tells which goal the page last heard of, so 'b' means
    // that the frame was taken in.
    server.send({ type: 'goalUpdate', goal: { id: 'b', current: 5 } });
    return page.title();
  };
  await expect.poll(tell).toBe('b');
  arrive();
  // The late answer knows nothing of b, yet b stays, since its frame is newer than the question.
  await expect.poll(() => panel.textContent()).toBe('a 1, b 5');

  server.answer('GET /api/goals', () => goals(7));
  for (const socket of server.sockets) socket.terminate();
  // After a reconnect the new answer counts in full: a is 7, and b, which it doesn't hold, is
  // gone.
  await expect.poll(() => panel.textContent()).toBe('a 7');
  server.trouble('/api/goals', { status: 500 });
  for (const socket of server.sockets) socket.terminate();
  // When asking fails, the last known value stays and is marked.
  await expect.poll(() => panel.textContent()).toBe('a 7 (trouble)');
});

test('the VR dashboard opens in its saved size, and follows the slider', async () => {
  // A width of 0 is no usable size: the dashboard is asked for at 380, and one step of the slider
  // makes it 390.
  settings.vrDashboard = { ...settings.vrDashboard, windowWidth: 0 };
  server.answer('POST /api/vrdashboard/size', () => ({ body: { ok: true } }));
  server.answer('PATCH /api/settings', () => ({ body: { ok: true } }));
  const page = await browser.open(server.address);
  await button(page, 'Open dashboard').click();
  await page.getByText('Could not open the dashboard window').waitFor();
  await page.getByRole('slider', { name: 'Width' }).press('ArrowRight');
  await page.getByRole('switch', { name: 'Watchers' }).click();
  // Holds just the two fields that were touched, together in one request. The last request is
  // taken, as earlier ones may have held less.
  await expect
    .poll(() => server.asked('/api/settings').at(-1)?.body)
    .toEqual({
      edits: [
        { at: ['vrDashboard', 'showWatchers'], to: false },
        { at: ['vrDashboard', 'windowWidth'], to: 390 },
      ],
    });
  // The window was asked for in this size even though opening it failed.
  expect(server.asked('/api/vrdashboard/open')[0]?.body).toEqual({ width: 380, height: 820 });
  expect(server.asked('/api/vrdashboard/size').at(-1)?.body).toEqual({ width: 390, height: 820 });
});
