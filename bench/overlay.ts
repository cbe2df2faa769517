import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Frame } from '#shared/contract/index.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { findChromium } from '../desktop/shell/chromium/find.mjs';
import { servePages } from '../test/pages/serve.ts';
import type { Measure } from './run.ts';

export const SECONDS = 6;
const PICTURE = join(import.meta.dirname, '..', 'src', 'public', 'logos', 'twitch.png');
/** The one that most streamers have, and the two that cost most to draw. */
const STYLES = ['default', 'petal', 'frost'];
/** The heaviest chat, and the fastest whose lines still come and go with all their motion. */
export const RUSH = 50;
const CALM = 5;
export const FRAMES_PER_SECOND = 45;
const LONGEST_MS = 100;

export const said = (message: ShownMessage) => ({ type: 'chat', message }) as const;

/** 40 letters of a lively chat, by many viewers. */
export const line = (index: number) =>
  said({
    user: `viewer${index % 37}`,
    platform: (['twitch', 'youtube', 'kick', 'tiktok'] as const)[index % 4]!,
    text: `that was wow number ${String(index).padStart(4, '0')}, what a play!`.padEnd(40, '!'),
    timestamp: Date.now(),
  });

interface Scene {
  /** The overlay's address, without the server. */
  path: string;
  settings?: Partial<Settings>;
  /** What else the first frame brings. */
  config?: object;
  /** What comes in, and how often. */
  next: (index: number) => Frame;
  perSecond: number;
}

/** How long each frame of an overlay took, meanwhile. */
export async function frameTimes(
  browser: Browser,
  { path, settings = {}, config = {}, next, perSecond }: Scene,
) {
  const server = await servePages();
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
  const hello = { buildId: 'bench', config: { ...config, settings: { ...DEFAULTS.settings, ...settings } } };
  const connected = new Promise<void>(resolve =>
    server.onSocket(socket => {
      socket.send(JSON.stringify({ type: 'hello', ...hello }));
      resolve();
    }),
  );
  // Emotes come from the internet.
  await page.route(/^https:/, route => route.fulfill({ path: PICTURE }));
  await page.goto(server.address + path);
  await connected;

  let sent = 0;
  const sending = setInterval(() => server.send(next(sent++)), 1000 / perSecond);
  // The first ones warm up.
  await page.waitForTimeout(2000);
  const times = await page.evaluate(
    ms =>
      new Promise<number[]>(resolve => {
        const found: number[] = [];
        const start = performance.now();
        let last = start;
        const next = () => {
          const now = performance.now();
          found.push(now - last);
          last = now;
          if (now - start < ms) requestAnimationFrame(next);
          else resolve(found);
        };
        requestAnimationFrame(next);
      }),
    SECONDS * 1000,
  );
  clearInterval(sending);
  await page.close();
  await server.stop();
  return times;
}

/** Chromium as it is while the game has the graphics card. */
export const startBrowser = () =>
  chromium.launch({
    executablePath: findChromium()!,
    args: ['--disable-gpu', '--disable-background-networking'],
  });

/** How smoothly the chat overlay draws on a PC whose graphics card is busy with the game. */
export async function run(): Promise<Measure[]> {
  const browser = await startBrowser();
  const measures: Measure[] = [];
  for (const chatStyle of STYLES) {
    const chat = { path: '/?obs=1', settings: { chatStyle }, next: line };
    const rate = (await frameTimes(browser, { ...chat, perSecond: RUSH })).length / SECONDS;
    const longest = Math.max(...(await frameTimes(browser, { ...chat, perSecond: CALM })));
    measures.push(
      {
        what: `overlay "${chatStyle}", ${RUSH} lines a second, no graphics card`,
        result: `${rate.toFixed(0)} frames a second`,
        goal: `${FRAMES_PER_SECOND} or more`,
        ok: rate >= FRAMES_PER_SECOND,
      },
      {
        what: `overlay "${chatStyle}", ${CALM} lines a second, no graphics card`,
        result: `longest frame ${longest.toFixed(0)} ms`,
        goal: `${LONGEST_MS} ms or less`,
        ok: longest <= LONGEST_MS,
      },
    );
  }
  await browser.close();
  return measures;
}
