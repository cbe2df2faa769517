import type { CDPSession, Page } from 'playwright-core';
import { createEvents } from '../../lib/events.ts';
import type { ShellWindow, WindowEvents, WindowOptions } from '../index.ts';
import type { Browser } from './browser.ts';

interface Deps {
  id: number;
  options: WindowOptions;
  browser: Browser;
  onClosed: () => void;
}

interface Opened {
  page: Page;
  devtools: CDPSession;
  /** Chromium's name for the frame of the system around the page. */
  windowId: number;
  frameId: string;
}

/** Chromium names its network failures; Electron and the log also number them. */
const NET_ERRORS: Record<string, number> = {
  ERR_ABORTED: -3,
  ERR_TIMED_OUT: -7,
  ERR_CONNECTION_RESET: -101,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
  ERR_EMPTY_RESPONSE: -324,
};

const LEVELS: Record<string, 'debug' | 'warn' | 'error'> = {
  debug: 'debug',
  warning: 'warn',
  error: 'error',
};

const escapeHtml = (text: string) => text.replace(/[&<>]/g, sign => `&#${sign.charCodeAt(0)};`);

/** The window's own colour and title until its page is there. */
const firstPage = ({ title = 'Sendaro', background = '#020617' }: WindowOptions) =>
  `data:text/html,${encodeURIComponent(`<title>${escapeHtml(title)}</title><body bgcolor="${background}">`)}`;

/**
 * One window of Chromium. The shell's callers expect an answer at once while Chromium takes its time, so the
 * window keeps its own account of what it was told, and sends every step on once the page is there.
 */
export function createChromiumWindow({ id, options, browser, onClosed }: Deps): ShellWindow {
  const events = createEvents<WindowEvents>('window');
  let destroyed = false;
  let visible = !options.hidden;
  let minimized = false;
  let loading = false;
  let address = '';
  let title = options.title ?? '';
  let opened = open();

  async function open(): Promise<Opened> {
    const page = await browser.openPage(firstPage(options));
    const { userAgent } = await browser.start();
    const devtools = await page.context().newCDPSession(page);
    const { windowId } = await devtools.send('Browser.getWindowForTarget');
    const { frameTree } = await devtools.send('Page.getFrameTree');
    const one = { page, devtools, windowId, frameId: frameTree.frame.id };
    listen(one);
    await devtools.send('Emulation.setUserAgentOverride', { userAgent });
    await place(one, { width: options.width, height: options.height });
    if (!visible) await place(one, { windowState: 'minimized' });
    return one;
  }

  const place = (
    { devtools, windowId }: Opened,
    bounds: { width?: number; height?: number; windowState?: 'normal' | 'minimized' },
  ) => devtools.send('Browser.setWindowBounds', { windowId, bounds });

  function listen({ page, devtools }: Opened) {
    page.on('close', () => closed(page));
    page.on('crash', () => events.emit('pageGone', { reason: 'crashed', exitCode: 0 }));
    page.on('load', () => {
      if (page.url().startsWith('data:')) return;
      loading = false;
      address = page.url();
      events.emit('loaded');
    });
    page.on('requestfailed', request => {
      if (!request.isNavigationRequest()) return;
      const mainFrame = request.frame() === page.mainFrame();
      const description = request.failure()?.errorText.replace(/^net::/, '') ?? 'ERR_FAILED';
      const code = NET_ERRORS[description] ?? -2;
      if (mainFrame) loading = false;
      events.emit('loadFailed', { code, description, address: request.url(), mainFrame });
    });
    page.on('console', message => {
      const { url, lineNumber } = message.location();
      const level = LEVELS[message.type()] ?? 'info';
      events.emit('console', { level, text: message.text(), source: url, line: lineNumber });
    });
    page.on('pageerror', error =>
      events.emit('console', { level: 'error', text: `Uncaught ${error.stack}`, source: '', line: 0 }),
    );
    devtools.on('Page.windowOpen', ({ url }) => events.emit('popUp', url));
  }

  /** Steps of a window that closes in the meantime come to nothing. */
  function step(run: (one: Opened) => Promise<unknown>) {
    opened
      .then(one => (destroyed ? undefined : run(one)))
      .catch(error => {
        if (!destroyed) console.warn('[window] Chromium refused a step:', error.message);
      });
  }

  function asked() {
    let refused = false;
    events.emit('close', {
      refuse: () => {
        refused = true;
      },
    });
    return !refused;
  }

  function destroy() {
    if (destroyed) return;
    destroyed = true;
    opened.then(({ page }) => page.close()).catch(() => {});
    events.emit('closed');
    onClosed();
  }

  function closed(page: Page) {
    if (destroyed) return;
    if (asked()) return destroy();
    // Chromium can't hold a window that the streamer closes: a hidden one takes its place.
    visible = false;
    const last = page.url();
    opened = open();
    void window.load(last).catch(() => {});
  }

  const window: ShellWindow = {
    id,
    async load(next) {
      address = next;
      loading = true;
      const { page } = await opened;
      if (destroyed) throw new Error('The window is closed.');
      await page.goto(next);
    },
    address: () => address,
    title: () => title,
    isLoading: () => loading,
    show() {
      visible = true;
      minimized = false;
      step(one => place(one, { windowState: 'normal' }));
    },
    hide() {
      visible = false;
      step(one => place(one, { windowState: 'minimized' }));
    },
    focus: () => step(({ page }) => page.bringToFront()),
    restore() {
      minimized = false;
      step(one => place(one, { windowState: 'normal' }));
    },
    close() {
      if (!destroyed && asked()) destroy();
    },
    destroy,
    isDestroyed: () => destroyed,
    isVisible: () => visible && !destroyed,
    isMinimized: () => minimized,
    resize: (width, height) => step(one => place(one, { width, height })),
    setTitle(next) {
      title = next;
      step(({ page }) => page.evaluate(`document.title = ${JSON.stringify(next)}`));
    },
    // The profile of everything that may be muted is muted as a whole.
    setMuted() {},
    // Chromium's windows always take their clicks.
    setClickThrough() {},
    async run(script, world = 'page') {
      const { devtools, frameId } = await opened;
      const isolated =
        world === 'isolated'
          ? await devtools.send('Page.createIsolatedWorld', { frameId, worldName: 'sendaro' })
          : null;
      const { result, exceptionDetails } = await devtools.send('Runtime.evaluate', {
        expression: script,
        awaitPromise: true,
        returnByValue: true,
        contextId: isolated?.executionContextId,
      });
      if (exceptionDetails) {
        throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      }
      return result.value;
    },
    async capturePng() {
      const { devtools } = await opened;
      const { data } = await devtools.send('Page.captureScreenshot', { format: 'png' });
      return Buffer.from(data, 'base64');
    },
    async devtools() {
      throw new Error('not built yet');
    },
    on: events.on,
  };
  return window;
}
