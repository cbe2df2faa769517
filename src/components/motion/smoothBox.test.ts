/*
 * Changes a served page in a browser and checks which animations each change to its box starts.
 * The tests share one browser and one server, but each opens its own page. `change` answers with a
 * map from an element's text to the properties that it animates, and `rest` waits until that
 * motion is over, so that the next change starts from a settled layout.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../../../test/browser.ts';
import { stopClock } from '../../../test/clock.ts';
import { type ServedPages, serveGround } from '../../../test/pages/serve.ts';

let browser: TestBrowser;
let server: ServedPages;

beforeAll(async () => {
  browser = await startBrowser();
  server = await serveGround('motion');
});
afterAll(async () => {
  await browser.stop();
  await server.stop();
});

type Change = Parameters<Window['change']>[0];

async function open(options = {}) {
  const page = await browser.open(server.address, options);
  await page.locator('.box').waitFor();
  return {
    page,
    // The callback runs inside the page and can't close over `part`, so it is handed over as an
    // argument.
    change: (part: Change) => page.evaluate(part => window.change(part), part),
    /** Until nothing moves any more. */
    rest: () => page.waitForFunction(() => document.getAnimations().length === 0),
    height: () => page.locator('.box').evaluate(box => (box as HTMLElement).offsetHeight),
  };
}

test('what goes fades from its place while the rest closes the gap', async () => {
  const { page, change, rest, height } = await open();
  const before = await height();
  expect(await change({ rows: ['one', 'three'] })).toEqual({
    'ghost of two': 'opacity scale',
    three: 'translate',
    Connecting: 'translate',
    '12:04': 'translate',
    // The box itself, named by all that it holds.
    'onethreeConnecting12:04two': 'height overflow',
  });
  await rest();
  expect(await height()).toBe(before - 40);
  expect(await page.locator('[data-ghost], [data-smooth-easing]').count()).toBe(0);

  // A row that is taken out and put back counts as neither removed nor added, so both only slide.
  expect(await change({ rows: ['three', 'one'] })).toMatchObject({ one: 'translate', three: 'translate' });
  await rest();
  expect(await change({ rows: ['three', 'one', 'four'] })).toMatchObject({ four: 'opacity translate' });
});

test('new words flash, a ticking clock does not', async () => {
  const { page, change, rest } = await open();
  await stopClock(page);
  // '12:04' and '12:05' are equally long and both reduce to '#', so the record is skipped.
  expect(await change({ clock: '12:05' })).toEqual({});
  expect(await change({ label: 'Live' })).toEqual({ Live: 'opacity' });
  await rest();
  // Words that change all the time would flicker.
  expect(await change({ label: 'Connecting' })).toEqual({});
});

test('nothing moves for somebody who asked for less motion', async () => {
  const { change } = await open({ reducedMotion: 'reduce' });
  expect(await change({ rows: ['one'], label: 'Live' })).toEqual({});
});
