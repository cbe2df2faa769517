import { spawn } from 'node:child_process';
import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import { existsSync } from 'node:fs';
import type { BrowserContext, CDPSession, Page } from 'playwright-core';
import { findChromium, findHeadless } from './find.mjs';

interface Deps {
  /** Holds cookies and storage between runs. */
  folder: string;
  headless: boolean;
  muted: boolean;
  /** What own windows add to Chromium's user agent. */
  userAgentToken: string;
  onStart: (version: string) => void;
}

export interface RunningBrowser {
  context: BrowserContext;
  session: CDPSession;
  /** What pages say they are unless told otherwise. */
  userAgent: string;
}

/** Pages of Chromium's own for the suggestions of an address bar: each window would load them, seen or not. */
export const ADDRESS_BAR_PAGES = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup'];

const SWITCHES = [
  '--remote-debugging-pipe',
  '--autoplay-policy=no-user-gesture-required',
  '--disable-background-networking',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-renderer-backgrounding',
  '--disable-component-update',
  '--disable-sync',
  '--disable-dev-shm-usage',
  `--disable-features=HttpsUpgrades,HttpsFirstBalancedModeAutoEnable,Translate,${ADDRESS_BAR_PAGES}`,
  '--password-store=basic',
  '--use-mock-keychain',
];

/** One Chromium with one profile, started when something is wanted of it. */
export function createBrowser({ folder, headless, muted, userAgentToken, onStart }: Deps) {
  let running: Promise<RunningBrowser> | null = null;
  /** One new window at a time: Chromium doesn't say which launch a new window belongs to. */
  let opening: Promise<unknown> = Promise.resolve();

  /** Chromium's sandbox needs an ordinary user, and a system that lets it build one. */
  let sandbox = process.getuid?.() !== 0;

  const profile = () => [
    `--user-data-dir=${folder}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--test-type',
    '--class=Sendaro',
    ...(sandbox ? [] : ['--no-sandbox']),
  ];

  function program() {
    // Own pages open sooner in the smaller program. Those of other sites hang in it when the app quits.
    const found = headless && !muted ? findHeadless() : findChromium();
    if (!found) throw new Error('No Chromium was found. Install Chromium or Chrome.');
    return found;
  }

  const underWay = Promise.withResolvers<void>();
  function onProcess() {
    unsubscribe('child_process', onProcess);
    underWay.resolve();
  }

  async function launch(firstWindow: string): Promise<RunningBrowser> {
    const { chromium } = await import('playwright-core');
    subscribe('child_process', onProcess);
    const context = await chromium.launchPersistentContext(folder, {
      executablePath: program(),
      headless,
      viewport: null,
      // The app's own quit closes the browser, in its order.
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      ignoreDefaultArgs: true,
      args: [
        ...profile(),
        ...SWITCHES,
        firstWindow,
        ...(headless ? ['--headless'] : []),
        ...(muted || headless ? ['--mute-audio'] : []),
      ],
    });
    context.once('close', () => {
      running = null;
    });
    const browser = context.browser();
    if (!browser) throw new Error('Chromium ended at once.');
    const session = await browser.newBrowserCDPSession();
    const { userAgent } = await session.send('Browser.getVersion');
    onStart(browser.version());
    return {
      context,
      session,
      userAgent: `${userAgent.replace('Headless', '')} ${userAgentToken}`,
    };
  }

  function start(firstWindow = '--no-startup-window') {
    running ??= launch(firstWindow)
      .catch(error => {
        if (!sandbox || !/no usable sandbox/i.test(error.message)) throw error;
        console.warn('[window] this system gives Chromium no sandbox: pages run without one');
        sandbox = false;
        return launch(firstWindow);
      })
      .catch(error => {
        onProcess();
        running = null;
        throw error;
      });
    return running;
  }

  /** Only a launch gives a window without tabs and address bar. A second one ends at once. */
  async function openAppWindow(firstPage: string) {
    const isIt = (page: Page) => page.url() === firstPage;
    const window = `--app=${firstPage}`;
    const first = running === null;
    const { context } = await start(window);
    const arrived = context.pages().find(isIt) ?? context.waitForEvent('page', isIt);
    if (!first) spawn(program(), [...profile(), window], { stdio: 'ignore' }).on('error', () => {});
    return arrived;
  }

  return {
    start: () => start(),
    /** Ends once its process has been started, or can't be. */
    underWay: underWay.promise,
    /** Null while it isn't running. */
    current: () => running,
    /** Nothing was ever stored in its profile: no browser is needed to say so. */
    isUnused: () => running === null && !existsSync(folder),
    /** Shows `firstPage`, a data address, until something is loaded. */
    openPage(firstPage: string): Promise<Page> {
      const page = opening.then(async () =>
        headless ? (await start()).context.newPage() : openAppWindow(firstPage),
      );
      opening = page.catch(() => {});
      return page;
    },
    async stop() {
      const browser = await running?.catch(() => null);
      await browser?.context.close();
    },
  };
}
export type Browser = ReturnType<typeof createBrowser>;
