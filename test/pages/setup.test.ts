/*
 * Checks the first-steps checklist, and how a broken part recovers, on a small page that hangs its
 * controls on `window`. Tests feed it facts through `know`, set `overlays` or `broken`, let time
 * pass and read the outcome with `look`. The clock is stopped, so waits are exact and cost no real
 * time. Each test opens its own pages, while the server and its record of requests are shared.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { drawn, pass, stopClock } from '../clock.ts';
import { type ServedPages, serveGround } from './serve.ts';

let browser: TestBrowser;
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
  server = await serveGround('setup');
});
afterAll(async () => {
  await browser.stop();
  await server.stop();
});

/**
 * The clock is stopped on an empty page, before the real one can start a timer. `know` is called
 * after drawing, because the page's own script provides it.
 */
async function open(known = {}) {
  const page = await browser.open('about:blank', { mayBreak: true });
  await stopClock(page, 0);
  await page.goto(server.address);
  await drawn(page);
  await page.evaluate(part => window.know(part), known);
  return page;
}

/**
 * Joins the finished core steps in their order, so one string says which are done and that no
 * other is.
 */
async function look(page: Page) {
  await drawn(page);
  return page.evaluate(() => {
    const { core, optionalLeft, showStage, pillVisible, ready } = window.checklist;
    const done = core.filter(step => step.done).map(({ key }) => key);
    return { ready, done: done.join(' '), optionalLeft, showStage, pillVisible };
  });
}

test('whoever had a platform at the first start is set up, also when it shows a little late', async () => {
  const setUp = { ready: true, done: 'connect overlay test', optionalLeft: 0, showStage: false };
  const early = await open({ platformReady: true });
  expect(await look(early)).toMatchObject({ ready: false, pillVisible: false });
  await pass(early, 1600);
  expect(await look(early)).toMatchObject(setUp);

  // Time since the start decides. A platform that shows after 1.6 + 4 = 5.6 seconds still counts
  // as there from the beginning, one after 13.6 seconds as newly connected, which completes that
  // single step.
  for (const [wait, expected] of [
    [4000, setUp],
    [12_000, { ready: true, done: 'connect', optionalLeft: 4, showStage: true }],
  ] as const) {
    const page = await open();
    await pass(page, 1600);
    expect(await look(page)).toMatchObject({ ready: true, done: '', showStage: true });
    await pass(page, wait);
    await page.evaluate(() => window.know({ platformReady: true }));
    expect(await look(page)).toMatchObject(expected);
  }
});

test('the checklist sees overlays by itself, remembers what was put off, and reports each state once', async () => {
  const page = await open();
  await pass(page, 1600);
  // One overlay is open in OBS, the other in the app alone. The first is enough for the overlay
  // step, and the second doesn't complete the optional step for alerts.
  await page.evaluate(() => {
    window.overlays = [
      { kind: 'chat', obs: true, inApp: false },
      { kind: 'alertbox', obs: false, inApp: true },
    ];
  });
  await pass(page, 2600);
  expect(await look(page)).toMatchObject({ done: 'overlay', optionalLeft: 4 });
  // Alerts now run in OBS and songs are put off, so of four optional steps two are left: speech
  // and the preflight check.
  await page.evaluate(() => {
    window.overlays = [{ kind: 'alertbox', obs: true, inApp: false }];
    window.checklist.wave('songs');
    window.checklist.skip();
    window.know({ hasChat: true });
  });
  await pass(page, 21_000);
  expect(await look(page)).toMatchObject({ done: 'overlay test', optionalLeft: 2, showStage: false });

  await pass(page, 20_000);
  // A request may carry several events, so they are laid out in one list.
  const reports = () =>
    server
      .asked('/api/usage/events')
      .flatMap(({ body }) => (body as { events: { detail: string }[] }).events);
  await expect
    .poll(() => reports().at(-1)?.detail)
    .toBe(
      'connect:todo overlay:done test:done tts:todo alerts:done songs:waved preflight:todo new:1 skipped:1 phone:0',
    );
  const sent = reports().length;
  // Drops what the test has put on `window`. The steps that are still done afterwards were
  // remembered, and a state already reported isn't sent again.
  await page.reload();
  await pass(page, 30_000);
  expect(await look(page)).toMatchObject({ done: 'overlay test', optionalLeft: 2 });
  expect(reports()).toHaveLength(sent);
});

test('a part that breaks is put back twice by itself, then by the streamer or a change of place', async () => {
  const page = await open();
  const note = page.getByText("This part didn't load");
  const whole = page.getByText('whole');
  const reports = () => server.asked('/api/log/crash').length;
  // Both are set in one go, so the part is drawn anew with `broken` already in its new state.
  const change = (broken: boolean, part: object) =>
    page.evaluate(
      ([next, facts]) => {
        window.broken = next as boolean;
        window.know(facts as object);
      },
      [broken, part],
    );

  await change(true, { spotifyConnected: true });
  await note.waitFor();
  // One report for the first failure and one for each of the two retries make three. A further
  // minute adds none, so the retries have ended.
  await pass(page, 1300);
  await expect.poll(reports).toBe(2);
  await pass(page, 2500);
  await expect.poll(reports).toBe(3);
  await pass(page, 60_000);
  expect(reports()).toBe(3);

  await page.evaluate(() => {
    window.broken = false;
  });
  await page.getByRole('button', { name: 'Try again' }).click();
  await whole.waitFor();

  await change(true, { spotifyConnected: false });
  await note.waitFor();
  // No time passes and no button is pressed here: the changed facts alone bring the part back.
  await change(false, { hasChat: true });
  await whole.waitFor();
});
