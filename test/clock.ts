import type { Page } from 'playwright-core';

/** From now on the page's time stands still, however slow the machine is. It moves by `pass` only. */
export async function stopClock(page: Page, time = Date.now()) {
  await page.clock.install({ time });
  await page.clock.pauseAt(time + 1000);
}

/** React goes on by messages to itself: once later ones have arrived, it has drawn all that the page knows. */
export const drawn = (page: Page) =>
  page.evaluate(async () => {
    for (let step = 0; step < 10; step++) {
      await new Promise(arrive => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = arrive;
        port2.postMessage(null);
      });
    }
  });

const STEP_MS = 500;

/** In steps, so that the page can draw in between. */
export async function pass(page: Page, ms: number) {
  await drawn(page);
  for (let left = ms; left > 0; left -= STEP_MS) {
    await page.clock.runFor(Math.min(left, STEP_MS));
    await drawn(page);
  }
}
