/*
 * Plays a stream to a running app with time passing thirty times as fast, and measures what grows
 * and what gets lost. The app is started with a probe inside, this process speeds up its own clock
 * from the same moment, and viewers write and give while overlays stand open in a headless
 * browser. One look is taken after a first stretch and another after a longer one; the difference
 * between the two is the growth. Lines are checked against what a page connection received, goals
 * against what the app answers.
 */
import { type Browser, chromium } from 'playwright-core';
import { findHeadless } from '../desktop/shell/chromium/find.mjs';
import { startApp } from '../test/app.ts';
import { startStreamer } from '../test/evening/streamer.ts';
import { createViewers } from '../test/evening/viewers.ts';
import { connectPage } from '../test/livePage.ts';
import { freePort } from '../test/ports.ts';
import { hurry } from './hours/clock.ts';
import type { Vitals } from './hours/probe.ts';
import type { Measure } from './run.ts';

/** An hour takes two minutes. */
const FACTOR = 30;
/**
 * Counted on the hurried clock, where a minute is over in two real seconds.
 */
const MINUTE = 60_000;
const MINUTES = 18;
const LINES_A_MINUTE = 120;
const OVERLAYS = ['/?obs=1', '/?view=alertbox', '/?view=eventlist'];
/** Longer than any poll of a platform waits. */
const CATCH_UP = 2 * MINUTE;

const pass = (ms: number) => new Promise<void>(resolve => setTimeout(resolve, ms));

/** Answers what tells its memory. */
async function openOverlay(browser: Browser, address: string) {
  const page = await browser.newPage({ viewport: { width: 480, height: 360 } });
  // Zero turns Playwright's time limits off; one counted by hurried timers would run out 30 times
  // too early.
  page.setDefaultTimeout(0);
  await page.route(/^https:/, route => route.fulfill({ status: 404 }));
  await page.goto(address);
  const tools = await page.context().newCDPSession(page);
  return async () => {
    // Garbage goes first, so that the figure tells what is still held.
    await tools.send('HeapProfiler.collectGarbage');
    return (await tools.send('Runtime.getHeapUsage')).usedSize / 1024 / 1024;
  };
}

/** A stream on seven services at once, in fast motion: what stays behind, and whether anything stands still. */
export async function run(): Promise<Measure[]> {
  // Both processes hurry from this same moment, so their clocks agree: one real minute later, each
  // has moved on by 30.
  const from = Date.now();
  const [streamer, probe] = await Promise.all([startStreamer(), freePort()]);
  const app = await startApp({
    folder: streamer.folder,
    services: streamer.addresses,
    env: {
      NODE_OPTIONS: `--import ${import.meta.resolve('./hours/probe.ts')}`,
      PROBE_PORT: String(probe),
      PROBE_FACTOR: String(FACTOR),
      PROBE_FROM: String(from),
    },
  });
  const browser = await chromium.launch({ executablePath: findHeadless()!, args: ['--disable-gpu'] });
  // Comes after the app and the browser have started, so waiting for them here still runs at
  // normal speed.
  hurry(FACTOR, from);
  const overlays = await Promise.all(OVERLAYS.map(path => openOverlay(browser, app.address + path)));
  const page = await connectPage(app.port);
  const viewers = createViewers(streamer);
  while (!(await streamer.isFollowedBy(app))) await pass(MINUTE / 10);

  const look = async () => {
    // Each request makes the probe begin its longest stretch of work anew, so the second look
    // covers just the time since the first.
    const main: Vitals = await (await fetch(`http://127.0.0.1:${probe}`)).json();
    return { ...main, pages: await Promise.all(overlays.map(heap => heap())) };
  };
  const live = async (minutes: number) => {
    for (let second = 0; second < minutes * 60; second += 5) {
      // Twelve steps of 5 s make a minute, so each writes 10 lines; a gift comes with every fourth
      // step.
      viewers.write(LINES_A_MINUTE / 12);
      if (second % 20 === 0) viewers.give(1);
      await pass(5000);
    }
    await pass(CATCH_UP);
    return look();
  };
  // The first minutes fill what is kept on purpose.
  const before = await live(MINUTES / 3);
  const after = await live((MINUTES * 2) / 3);

  const shown = page.of('chat').flatMap(({ message }) => (message.kind === 'event' ? [] : [message.text]));
  const { items } = await app.request('GET /api/goals');
  page.socket.terminate();
  await browser.close();
  await app.stop();
  await streamer.stop();

  const given: Record<string, number> = viewers.given();
  const isExact = items.every(({ type, current }) => current === given[type]);
  // Repeats fall out of the set: 5 texts shown, 4 of them distinct, count as 4 shown and 1 twice.
  const lines = new Set(shown).size;
  const growth = after.heapMB - before.heapMB;
  // Each overlay is compared with itself and the worst counts, so one that shrinks cannot hide
  // another that grows.
  const pageGrowth = Math.max(...after.pages.map((heap, at) => heap - before.pages[at]!));
  return [
    {
      what: `${viewers.said.length} lines of a stream on five platforms`,
      result: `${lines} shown, ${shown.length - lines} twice`,
      goal: 'each once',
      ok: lines === viewers.said.length && lines === shown.length,
    },
    { what: 'the goals meanwhile', result: isExact ? 'exact' : 'wrong', goal: 'exact', ok: isExact },
    {
      what: `main process: heap after ${(MINUTES * 2) / 3} more minutes`,
      result: `${growth.toFixed(1)} MB more`,
      goal: 'where it was',
      ok: growth < 3,
    },
    {
      what: 'overlays meanwhile, the worst',
      result: `${pageGrowth.toFixed(1)} MB more`,
      goal: 'where it was',
      ok: pageGrowth < 1,
    },
    { what: 'sockets and timers meanwhile', result: `${before.alive}, later ${after.alive}` },
    // On a busy PC, what has piled up is worked off at one go.
    { what: 'longest work without a pause', result: `${after.longestMs.toFixed(0)} ms` },
  ];
}
