import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { findHeadless } from '../desktop/shell/chromium/find.mjs';

/** A headless Chromium for one test file. Every page fails its test on an uncaught error. */
export async function startBrowser() {
  const executablePath = findHeadless();
  if (!executablePath) throw new Error('No Chromium was found: run "npm test", which installs one.');
  const browser: Browser = await chromium.launch({
    executablePath,
    args: [
      '--disable-background-networking',
      '--disable-component-update',
      '--autoplay-policy=no-user-gesture-required',
    ],
  });

  const errors: Error[] = [];

  return {
    browser,
    async open(address: string, options: BrowserContextOptions = {}): Promise<Page> {
      const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, ...options });
      const page = await context.newPage();
      page.on('pageerror', error => errors.push(error));
      await page.goto(address);
      return page;
    },
    async stop() {
      await browser.close();
      if (errors.length) throw new AggregateError(errors, `Pages threw: ${errors.map(String).join('; ')}`);
    },
  };
}
export type TestBrowser = Awaited<ReturnType<typeof startBrowser>>;
