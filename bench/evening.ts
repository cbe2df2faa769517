/*
 * Runs the app with six overlays open, plays an ordinary evening and a raid into it, and works out
 * what share of a processor core this takes. The overlays and an empty page live in two separate
 * browsers, and a probe inside the app reports the app's own time. `cost` reads all three before
 * and after `play`, which sends lines and events at a steady pace. A last evening is then played
 * while the overlays' frame rates are counted one by one.
 */
import { setTimeout as pass } from 'node:timers/promises';
import type { Browser, Page } from 'playwright-core';
import type { ChatLine, PlatformEvent } from '#shared/records.ts';
import { type RunningApp, startApp } from '../test/app.ts';
import { freePort } from '../test/ports.ts';
import { makeLine } from './hub.ts';
import { startBrowser } from './overlay.ts';
import type { Measure } from './run.ts';

const OVERLAYS = [
  '/?obs=1',
  ...['alertbox', 'eventlist', 'goals', 'labels', 'timer'].map(view => `/?view=${view}`),
];
const EVENTS: readonly Partial<PlatformEvent>[] = [
  { type: 'follow', platform: 'twitch' },
  {
    type: 'superchat',
    platform: 'youtube',
    value: '$5.00',
    amountMicros: 5_000_000,
    currency: 'USD',
    text: 'hi!',
  },
  { type: 'sub', platform: 'kick' },
];

interface Stream {
  linesASecond: number;
  seconds: number;
}
const EVENING: Stream = { linesASecond: 2, seconds: 25 };
const RAID: Stream = { linesASecond: 50, seconds: 15 };
const EVENT_EVERY_S = 20;
const COUNTED_S = 3;

/** Seconds of processor time that a browser has used so far, all of its processes together. */
async function spentBy(browser: Browser): Promise<number> {
  // The numbers cover a whole browser and can't be split by page, so the empty page needs a
  // browser of its own.
  const tools = await browser.newBrowserCDPSession();
  const { processInfo } = await tools.send('SystemInfo.getProcessInfo');
  await tools.detach();
  return processInfo.reduce((sum, { cpuTime }) => sum + cpuTime, 0);
}

/** A page that is sent all that the app says, and does nothing with it. */
async function openEmpty(browser: Browser, { address }: RunningApp) {
  const page = await browser.newPage();
  // A picture from the app gives the page the app's origin, which the socket's address is made
  // from, without running any script of the app.
  await page.goto(`${address}/logos/twitch.png`);
  await page.evaluate(async () => {
    const socket = new WebSocket(location.origin.replace('http', 'ws'));
    await new Promise<void>(resolve => socket.addEventListener('open', () => resolve()));
  });
}

async function openOverlay(browser: Browser, { address }: RunningApp, path: string) {
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  // Requests to outside hosts are answered here with a 404, so that the network has no part in the
  // result.
  await page.route(/^https:/, route => route.fulfill({ status: 404 }));
  await page.goto(address + path);
  await page.locator('.overlay-page').waitFor({ state: 'attached' });
  return page;
}

async function play(app: RunningApp, { linesASecond, seconds }: Stream) {
  const say = (message: ChatLine | PlatformEvent) => app.request('POST /api/chat/inject', { message });
  const start = performance.now();
  for (let index = 0; index < linesASecond * seconds; index++) {
    await pass(Math.max(0, start + (index * 1000) / linesASecond - performance.now()));
    // Not awaited, or a slow answer would slow the pace.
    void say({ ...makeLine(index), fragments: undefined, avatarUrl: null, badges: [] });
    if (index % (linesASecond * EVENT_EVERY_S) === linesASecond)
      void say({ kind: 'event', user: `fan${index}`, ...EVENTS[index % EVENTS.length] } as PlatformEvent);
  }
  // The time it really took; 50 lines at two a second end after about 24.5 seconds, not 25.
  return (performance.now() - start) / 1000;
}

/** How often it can draw, meanwhile. Counting makes it draw each time, which costs by itself. */
const framesASecond = (page: Page) =>
  page.evaluate(async seconds => {
    // 174 frames in the 3 seconds make a rate of 58.
    const end = performance.now() + seconds * 1000;
    let frames = 0;
    for (; performance.now() < end; frames++) await new Promise(requestAnimationFrame);
    return frames / seconds;
  }, COUNTED_S);

/** What a stream costs the PC beside the game, whose graphics card nobody else may use. */
export async function run(): Promise<Measure[]> {
  const probe = await freePort();
  // `--import` loads the probe in the app's process ahead of its own code. The path is resolved to
  // a full URL, so it doesn't depend on the folder the app starts in.
  const app = await startApp({
    env: {
      NODE_OPTIONS: `--import ${import.meta.resolve('./evening/probe.ts')}`,
      PROBE_PORT: String(probe),
    },
  });
  const spentByApp = async () => Number(await (await fetch(`http://127.0.0.1:${probe}`)).text());
  const [overlays, empty] = [await startBrowser(), await startBrowser()];
  const pages: Page[] = [];
  for (const path of OVERLAYS) pages.push(await openOverlay(overlays, app, path));
  await openEmpty(empty, app);
  const spent = () => Promise.all([spentBy(overlays), spentBy(empty), spentByApp()]);

  const cost = async (stream: Stream) => {
    // Four seconds at the same pace come first, so that start-up work is over before the first
    // reading.
    await play(app, { ...stream, seconds: 4 });
    const before = await spent();
    const seconds = await play(app, stream);
    // Processor seconds per second gone by, in percent: 5 seconds used in 25 make 20 % of one
    // core. With several cores busy it can pass 100.
    return (await spent()).map((after, index) => ((after - before[index]!) / seconds) * 100);
  };
  const measures: Measure[] = [];
  for (const [what, stream, most] of [
    ['an evening', EVENING, 20],
    ['a raid', RAID, 40],
  ] as const) {
    const [drawn = 0, nothing = 0, main = 0] = await cost(stream);
    // The empty page's share is what a browser costs anyway, so it comes off; the app counts in
    // full. Pages 15, app 8 and empty page 4 make 19.
    const total = drawn + main - nothing;
    measures.push({
      what: `${what}: ${OVERLAYS.length} overlays, ${stream.linesASecond} lines a second, no graphics card`,
      result: `${total.toFixed(0)} % of a core (pages ${drawn.toFixed(0)}, app ${main.toFixed(0)}, empty page ${nothing.toFixed(0)})`,
      goal: `${most} % or less`,
      ok: total <= most,
    });
  }
  // Six overlays at 3 seconds each, and 2 to spare, so chat still runs when the last one is
  // counted.
  const playing = play(app, { ...EVENING, seconds: COUNTED_S * OVERLAYS.length + 2 });
  const rates: number[] = [];
  // One after another, as counting in several pages at once would slow them all.
  for (const page of pages) rates.push(await framesASecond(page));
  const slowest = Math.min(...rates);
  measures.push({
    what: 'an evening: the slowest of the overlays',
    result: `${slowest.toFixed(0)} frames a second`,
    goal: '58 or more',
    ok: slowest >= 58,
  });
  // The app has to stay up until the last line is sent.
  await playing;
  await Promise.all([overlays.close(), empty.close(), app.stop()]);
  return measures;
}
