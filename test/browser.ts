import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { WINDOW_KEY } from '#shared/windowKey.ts';
import { ADDRESS_BAR_PAGES } from '../desktop/shell/chromium/browser.ts';
import { findHeadless } from '../desktop/shell/chromium/find.mjs';

/** What Playwright leaves out of Chromium too: its list gives way to this one. */
const LEFT_OUT = [
  // Half of the work for each page.
  ...ADDRESS_BAR_PAGES,
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
];

/** Newer Chromiums answer with a promise, which React takes for the end of an effect that hands it on. */
const SCROLLS_LATER = `
  for (const name of ['scroll', 'scrollTo', 'scrollBy', 'scrollIntoView']) {
    const scroll = Element.prototype[name];
    Element.prototype[name] = async function (...to) {
      scroll.apply(this, to);
    };
  }`;

/** Says so without internet too: tests need none, and pages heed it. */
const IS_ONLINE = "Object.defineProperty(navigator, 'onLine', { configurable: true, value: true });";

/** What `startServer` knows the app's main window by. */
export const WINDOW_KEY_OF_TESTS = 'HUSH-own-window';

interface Options extends BrowserContextOptions {
  /** Opens the page as the app's main window does. */
  inWindow?: boolean;
  /** The test breaks parts of it on purpose. */
  mayBreak?: boolean;
}

/** A headless Chromium for one test file. Every page fails its test on an uncaught error, or when a part of it breaks. */
export async function startBrowser() {
  const executablePath = findHeadless();
  if (!executablePath) throw new Error('No Chromium was found: run "npm test", which installs one.');
  const browser: Browser = await chromium.launch({
    executablePath,
    // As on Windows, where scrollbars take room from the page.
    ignoreDefaultArgs: ['--hide-scrollbars'],
    args: [
      '--autoplay-policy=no-user-gesture-required',
      '--disable-gpu',
      // Letters as wide as on Windows and a Mac: Linux narrows some.
      '--font-render-hinting=none',
      `--disable-features=${LEFT_OUT}`,
    ],
  });

  const errors: Error[] = [];

  return {
    browser,
    async open(address: string, { inWindow, mayBreak, ...options }: Options = {}): Promise<Page> {
      const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, ...options });
      // As long as everything else that waits: a busy machine is no failure.
      context.setDefaultTimeout(90_000);
      if (inWindow) await context.addInitScript(`globalThis.${WINDOW_KEY} = '${WINDOW_KEY_OF_TESTS}';`);
      await context.addInitScript(SCROLLS_LATER + IS_ONLINE);
      const page = await context.newPage();
      page.on('pageerror', error => errors.push(error));
      page.on('console', line => {
        if (!mayBreak && line.text().startsWith('[safe-area]')) errors.push(new Error(line.text()));
      });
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
