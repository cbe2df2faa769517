import { chromium } from 'playwright-core';
import type { ChatLine } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { findChromium } from '../desktop/shell/chromium/find.mjs';
import { servePages } from '../test/pages/serve.ts';
import type { Measure } from './run.ts';

const LINES_PER_SECOND = 50;
const SECONDS = 10;
const GOAL = 45;
/** The one that most streamers have, and the two that cost most to draw. */
const STYLES = ['default', 'petal', 'frost'];

/** 40 letters of a lively chat, by many viewers. */
const line = (index: number): ChatLine => ({
  user: `viewer${index % 37}`,
  platform: (['twitch', 'youtube', 'kick', 'tiktok'] as const)[index % 4]!,
  text: `that was wow number ${String(index).padStart(4, '0')}, what a play!`.padEnd(40, '!'),
  timestamp: Date.now(),
});

/** How often the chat overlay draws in the heaviest chat, on a PC whose graphics card is busy with the game. */
export async function run(): Promise<Measure[]> {
  const browser = await chromium.launch({
    executablePath: findChromium()!,
    args: ['--disable-gpu', '--disable-background-networking'],
  });
  const measures: Measure[] = [];
  for (const chatStyle of STYLES) {
    const server = await servePages();
    const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } });
    const connected = new Promise<void>(resolve => server.onSocket(() => resolve()));
    await page.goto(`${server.address}/?obs=1`);
    await connected;
    server.send({ type: 'settings', settings: { ...DEFAULTS.settings, chatStyle } });

    let sent = 0;
    const sending = setInterval(
      () => server.send({ type: 'chat', message: line(sent++) }),
      1000 / LINES_PER_SECOND,
    );
    // The first second warms up.
    await page.waitForTimeout(1000);
    const frames = await page.evaluate(
      ms =>
        new Promise<number>(resolve => {
          let count = 0;
          const start = performance.now();
          const next = () => {
            count += 1;
            const passed = performance.now() - start;
            if (passed < ms) requestAnimationFrame(next);
            else resolve((count * 1000) / passed);
          };
          requestAnimationFrame(next);
        }),
      SECONDS * 1000,
    );
    clearInterval(sending);
    await page.close();
    await server.stop();
    measures.push({
      what: `overlay "${chatStyle}", ${LINES_PER_SECOND} lines a second, no graphics card`,
      result: `${frames.toFixed(0)} frames a second`,
      goal: `${GOAL} or more`,
      ok: frames >= GOAL,
    });
  }
  await browser.close();
  return measures;
}
