import { spawn } from 'node:child_process';
import type { BrowserContext, CDPSession, Page } from 'playwright-core';
import type { AppFacts } from '../index.ts';
import { findChromium } from './find.mjs';

interface Deps {
  /** Holds cookies and storage between runs. */
  folder: string;
  headless: boolean;
  muted: boolean;
  userAgentToken: AppFacts['userAgentToken'] | null;
}

export interface RunningBrowser {
  context: BrowserContext;
  session: CDPSession;
  /** What a page says it is unless told otherwise. */
  userAgent: string;
  version: string;
}

/** A sandbox needs an ordinary user. */
const asRoot = process.getuid?.() === 0;

/** One Chromium with one profile, started when its first page is wanted. */
export function createBrowser({ folder, headless, muted, userAgentToken }: Deps) {
  let running: Promise<RunningBrowser> | null = null;
  /** One new window at a time: Chromium doesn't say which launch a new window belongs to. */
  let opening: Promise<unknown> = Promise.resolve();

  const profileArgs = [
    `--user-data-dir=${folder}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--test-type',
    ...(asRoot ? ['--no-sandbox'] : []),
  ];

  async function launch(): Promise<RunningBrowser> {
    const program = findChromium();
    if (!program) throw new Error('No Chromium was found. Install Chromium or Chrome.');
    const { chromium } = await import('playwright-core');
    const context = await chromium.launchPersistentContext(folder, {
      executablePath: program,
      headless,
      viewport: null,
      // The app's own quit closes the browser, in its order.
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      ignoreDefaultArgs: true,
      args: [
        ...profileArgs,
        '--remote-debugging-pipe',
        '--no-startup-window',
        '--autoplay-policy=no-user-gesture-required',
        '--disable-background-networking',
        '--disable-background-timer-throttling',
        '--disable-backgrounding-occluded-windows',
        '--disable-renderer-backgrounding',
        '--disable-component-update',
        '--disable-sync',
        '--disable-dev-shm-usage',
        '--disable-features=HttpsUpgrades,HttpsFirstBalancedModeAutoEnable,Translate',
        '--password-store=basic',
        '--use-mock-keychain',
        ...(headless ? ['--headless'] : []),
        ...(muted || headless ? ['--mute-audio'] : []),
      ],
    });
    context.once('close', () => {
      running = null;
    });
    const browser = context.browser();
    if (!browser) throw new Error('The browser ended at once.');
    const session = await browser.newBrowserCDPSession();
    const { userAgent } = await session.send('Browser.getVersion');
    return {
      context,
      session,
      version: browser.version(),
      userAgent: [userAgent.replace('Headless', ''), userAgentToken].filter(Boolean).join(' '),
    };
  }

  function start() {
    running ??= launch().catch(error => {
      running = null;
      throw error;
    });
    return running;
  }

  /** A window without tabs and address bar can only be asked for by a second launch, which ends at once. */
  async function openAppWindow(context: BrowserContext, firstPage: string) {
    const arrived = context.waitForEvent('page', { predicate: page => page.url() === firstPage });
    const program = findChromium() as string;
    spawn(program, [...profileArgs, `--app=${firstPage}`], { stdio: 'ignore' }).on('error', () => {});
    return arrived;
  }

  return {
    start,
    isRunning: () => running !== null,
    /** Shows `firstPage`, a data address, until something is loaded. */
    openPage(firstPage: string): Promise<Page> {
      const page = opening.then(async () => {
        const { context } = await start();
        return headless ? context.newPage() : openAppWindow(context, firstPage);
      });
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
