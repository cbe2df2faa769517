/*
 * Opens the analytics pages of an app with 200 past streams in a real browser, and times how fast
 * they draw and how fast typed letters appear. `watch` is put into the page before the app loads
 * and keeps `changedAt` up to date. `drawing` reads it to find when a page came to rest, and takes
 * off the time spent waiting for the server. `typing` measures by itself, with a key listener of
 * its own. The steps in `run` build on each other: the search box belongs to the last tab opened,
 * and the chat to the stream then clicked.
 */
import type { Page } from 'playwright-core';
import { startBrowser } from '../test/browser.ts';
import { openTab } from '../test/pages/openTab.ts';
import { writePastStreams } from '../test/pastStreams.ts';
import { startServer } from '../test/server.ts';
import { newUserData } from '../test/store.ts';
import type { Measure } from './run.ts';

const STREAMS = 200;
const LINES = 20_000;
const PAGE_GOAL_MS = 200;
const LETTER_GOAL_MS = 50;
/** A page that has changed nothing for so long is drawn. */
const CALM_MS = 1000;

declare global {
  /** When the page last had something new on the screen, its frame aside. */
  var changedAt: number;
}

/** Runs in the page. */
function watch() {
  globalThis.changedAt = 0;
  new MutationObserver(changes => {
    // Changes outside `main` don't count, nor do any before there is a `main`.
    if (!changes.some(({ target }) => document.querySelector('main')?.contains(target))) return;
    // An animation frame's callback runs before the painting; the timeout set in it runs after,
    // when the change can be seen.
    requestAnimationFrame(() =>
      setTimeout(() => {
        globalThis.changedAt = performance.now();
      }),
    );
  }).observe(document, { subtree: true, childList: true, characterData: true });
}

/** What `open` leads to, from there or from its last answer until all of it could be seen. */
async function drawing(page: Page, open: () => Promise<unknown>) {
  // Read from the page's own clock, which `changedAt` and the resource timings share.
  const opened = await page.evaluate(() => performance.now());
  await open();
  return page.evaluate(
    async ({ calm, opened }) => {
      const isDrawn = () => {
        const { changedAt } = globalThis;
        // Without the first half, a page at rest since before the click would pass as drawn at
        // once.
        return changedAt > opened && performance.now() - changedAt >= calm;
      };
      while (!isDrawn()) await new Promise(requestAnimationFrame);
      const answers = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/'));
      const ends = answers.map(entry => (entry as PerformanceResourceTiming).responseEnd);
      // Counts from the last answer that came before the final change, or from the opening if that
      // was later. Opened at 1000, answered at 1300 and last changed at 1380 gives 80 ms. Answers
      // from earlier tabs lie before `opened` and drop out.
      return globalThis.changedAt - Math.max(opened, ...ends.filter(end => end < globalThis.changedAt));
    },
    { calm: CALM_MS, opened },
  );
}

/** From the key until the letter could be seen, at the slowest of some. */
async function typing(page: Page, label: string) {
  const box = page.getByLabel(label);
  await box.focus();
  await page.evaluate(() => {
    const slowest = { ms: 0 };
    // A second call puts a new object here; the listener of the first goes on writing to its own.
    Object.assign(globalThis, { slowest });
    document.addEventListener(
      'keydown',
      ({ timeStamp }) =>
        requestAnimationFrame(() =>
          setTimeout(() => {
            // An event's `timeStamp` runs on the same clock as `performance.now()`, so time that
            // the key spent queued is included.
            slowest.ms = Math.max(slowest.ms, performance.now() - timeStamp);
          }),
        ),
      true,
    );
  });
  await box.pressSequentially('boss', { delay: 120 });
  // Leaves time for the last letter's frame to be noted.
  await page.waitForTimeout(CALM_MS);
  return page.evaluate(() => (globalThis as unknown as { slowest: { ms: number } }).slowest.ms);
}

const row = (what: string, ms: number, goal: number): Measure => ({
  what,
  result: `${ms.toFixed(0)} ms`,
  goal: `${goal} ms`,
  ok: ms <= goal,
});

/** What the pages of the analytics cost a streamer with a long history. */
export async function run(): Promise<Measure[]> {
  const home = newUserData();
  await writePastStreams(home.userData, { streams: STREAMS, chats: 100, lastChats: LINES });
  const [app, browser] = await Promise.all([startServer({ home, withPages: true }), startBrowser()]);
  const page = await browser.open('about:blank');
  // Takes effect with the next navigation, hence the blank page first.
  await page.addInitScript(watch);
  await page.goto(app.address);

  const measures: Measure[] = [];
  for (const tab of ['analytics', 'analyticsGrowth', 'analyticsViewers', 'analyticsStreams']) {
    const ms = await drawing(page, () => openTab(page, tab));
    measures.push(row(`${tab}, ${STREAMS} streams: drawn after its answers`, ms, PAGE_GOAL_MS));
  }
  measures.push(
    row('a letter typed into their search', await typing(page, 'Search streams'), LETTER_GOAL_MS),
  );
  // The typed word would otherwise still filter the list whose first title is clicked next.
  await page.getByLabel('Search streams').clear();
  await page.locator('.stream-title').first().click();
  const lines = LINES.toLocaleString('en');
  const chat = page.getByRole('radio', { name: 'Chat', exact: true });
  const ms = await drawing(page, () => chat.click());
  measures.push(row(`a chat of ${lines} lines: drawn after its answer`, ms, PAGE_GOAL_MS));
  const search = 'Search messages or users…';
  measures.push(row('a letter typed into its search', await typing(page, search), LETTER_GOAL_MS));

  await browser.stop();
  await app.end();
  home.remove();
  return measures;
}
