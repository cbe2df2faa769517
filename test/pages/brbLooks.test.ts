/*
 * Checks the looks of the "brb" page in a browser, calling the functions it offers on window.brb:
 * how far two frames differ, how large a line is set, and how a clip is made. The tests only read
 * results, so they don't depend on one another.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startBrowser, type TestBrowser } from '../browser.ts';
import { type ServedPages, serveGround } from './serve.ts';

let sheet: ServedPages;
let browser: TestBrowser;
let page: Page;

beforeAll(async () => {
  [sheet, browser] = await Promise.all([serveGround('brb'), startBrowser()]);
  page = await browser.open(sheet.address);
  await page.getByRole('main').waitFor();
});
afterAll(async () => {
  await browser?.stop();
  await sheet?.stop();
});

test('no look jumps where the loop begins anew', async () => {
  const jumps = await page.evaluate(() =>
    window.brb.looks.map(id => {
      // The largest of four ordinary one-frame steps is the measure for the step from 299 to 300,
      // where the loop begins anew.
      const usual = Math.max(...[3, 40, 110, 200].map(frame => window.brb.difference(id, frame, frame + 1)));
      return {
        id,
        seam: window.brb.difference(id, 299, 300),
        usual,
        moves: window.brb.difference(id, 0, 130),
      };
    }),
  );
  expect(jumps).toHaveLength(11);
  for (const { id, seam, usual, moves } of jumps) {
    // A usual step of 2 allows a seam below 3.2; the 0.2 leaves room for looks that hardly move.
    expect(seam, id).toBeLessThan(1.5 * usual + 0.2);
    // A look that stood still would pass the seam check without proving anything.
    expect(moves, id).toBeGreaterThan(0.1);
  }
});

test('a long line is never larger in a small preview than it should be', async () => {
  const sizes = await page.evaluate(() =>
    [4, 20, 100].map(max => window.brb.sizeOf('x'.repeat(200), max, 40)),
  );
  // The size doesn't shrink below 8, unless the maximum itself is smaller, as with 4.
  expect(sizes).toEqual([4, 8, 8]);
});

test('a clip is one loop in a file of its own, and a stopped one is none', async () => {
  const [made, stopped] = await page.evaluate(() => Promise.all([window.brb.clip(), window.brb.clip(0.5)]));
  expect(made).toMatchObject({ name: 'Calm Waves BRB.webm', last: 1 });
  expect(made.size).toBeGreaterThan(1000);
  expect(stopped).toMatchObject({ name: 'AbortError', size: 0 });
});
