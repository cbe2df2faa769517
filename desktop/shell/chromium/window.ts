import type { CDPSession, Page } from 'playwright-core';
import { createEvents } from '../../lib/events.ts';
import type { ShellWindow, WindowEvents, WindowOptions } from '../types.ts';
import type { Browser } from './browser.ts';
import { createDevtools } from './devtools.ts';
import { firstPage, NET_ERRORS, TITLE_WATCH } from './pageTexts.ts';
import type { ChromiumPartition } from './partition.ts';

interface Deps {
  id: number;
  options: WindowOptions;
  browser: Browser;
  partition: ChromiumPartition;
  headless: boolean;
  isQuitting: () => boolean;
  onPage: (page: Page) => void;
  /** `gone` ends with the page, which may still send something while it closes. */
  onClosed: (gone: Promise<unknown>) => void;
}

interface Opened {
  page: Page;
  devtools: CDPSession;
  /** Chromium's name for the system's frame around the page. */
  windowId: number;
  frameId: string;
}

interface Bounds {
  width?: number;
  height?: number;
  windowState?: 'normal' | 'minimized';
}

const LEVELS: Record<string, 'debug' | 'warn' | 'error'> = {
  debug: 'debug',
  warning: 'warn',
  error: 'error',
};

/**
 * One window of Chromium. Callers expect an answer at once while Chromium takes its time, so the window keeps
 * its own account of what it was told, and passes every step on once the page is there.
 */
export function createChromiumWindow(deps: Deps): ShellWindow {
  const { id, options, browser, partition, headless, isQuitting, onPage, onClosed } = deps;
  const { inBackground = false } = options;
  const events = createEvents<WindowEvents>('window');
  let destroyed = false;
  let visible = !options.hidden;
  let loading = false;
  let address = '';
  let title = options.title ?? '';
  /** Where the app itself sends the page, which is no wish of the page's. */
  let sentTo = '';
  let tellPopUp: (address: string) => void = () => {};
  let crashed: Page | null = null;
  let opened = begin();

  /** Without a browser there is no window: it counts as closed. */
  function begin() {
    const one = open();
    one.catch(error => {
      if (!destroyed) console.error("[window] can't open:", error.message);
      destroy();
    });
    return one;
  }

  async function open(): Promise<Opened> {
    const page = await browser.openPage(firstPage(options));
    onPage(page);
    const devtools = await page.context().newCDPSession(page);
    const { windowId } = await devtools.send('Browser.getWindowForTarget');
    const { frameTree } = await devtools.send('Page.getFrameTree');
    const one = { page, devtools, windowId, frameId: frameTree.frame.id };
    listen(one);
    guard(one);
    await Promise.all([
      devtools.send('Page.enable'),
      // Without it the title's watch would be lost when the page moves to another process.
      devtools.send('Runtime.enable'),
      devtools.send('Emulation.setUserAgentOverride', await partition.identityOf(await partition.running())),
      devtools.send('Fetch.enable', { patterns: [{ urlPattern: '*', resourceType: 'Document' }] }),
      devtools.send('Runtime.addBinding', { name: TITLE_WATCH.binding }),
      devtools.send('Page.addScriptToEvaluateOnNewDocument', { source: TITLE_WATCH.script }),
      resize(one, options.width, options.height),
    ]);
    if (!visible) await place(one, { windowState: 'minimized' });
    return one;
  }

  const place = ({ devtools, windowId }: Opened, bounds: Bounds) =>
    devtools.send('Browser.setWindowBounds', { windowId, bounds });

  /** An unseen window would count the browser's own bars in. */
  const resize = (one: Opened, width: number, height: number) =>
    headless ? one.page.setViewportSize({ width, height }) : place(one, { width, height });

  function listen({ page, devtools }: Opened) {
    page.on('close', () => closedBy(page));
    page.on('crash', () => {
      if (destroyed) return;
      // Nothing loads in it any more, so another one takes its place.
      crashed = page;
      opened = begin();
      opened.then(() => page.close()).catch(() => {});
      events.emit('pageGone', { reason: 'crashed', exitCode: 0 });
    });
    page.on('framenavigated', frame => {
      if (frame !== page.mainFrame() || frame.url().startsWith('data:')) return;
      address = frame.url();
      events.emit('navigated', address);
    });
    page.on('load', () => {
      if (page.url().startsWith('data:')) return;
      loading = false;
      events.emit('loaded');
    });
    page.on('requestfailed', request => {
      if (!request.isNavigationRequest()) return;
      const mainFrame = request.frame() === page.mainFrame();
      const description = request.failure()?.errorText.replace(/^net::/, '') ?? 'ERR_FAILED';
      if (mainFrame) loading = false;
      const code = NET_ERRORS[description] ?? -2;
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
    page.on('popup', popUp => void popUp.close().catch(() => {}));
    devtools.on('Page.windowOpen', ({ url }) => tellPopUp(url));
    devtools.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name === TITLE_WATCH.binding && payload !== title) titleChanged(payload);
    });
  }

  /** Every document passes here before it is asked for: the page may be kept where it is. */
  function guard({ devtools, frameId }: Opened) {
    devtools.on('Fetch.requestPaused', async ({ requestId, request, frameId: asking }) => {
      let refused = false;
      if (asking === frameId && request.url !== sentTo) {
        const refuse = () => {
          refused = true;
        };
        events.emit('navigate', { address: request.url, refuse });
      }
      try {
        if (refused) return await devtools.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
        await partition.grantTo(request.url);
        await devtools.send('Fetch.continueRequest', { requestId });
      } catch {
        // The page went elsewhere or closed in the meantime.
      }
    });
  }

  function titleChanged(next: string) {
    let refused = false;
    const refuse = () => {
      refused = true;
    };
    events.emit('titleChange', { title: next, refuse });
    if (refused) window.setTitle(title);
    else title = next;
  }

  /** Steps of a window that closes in the meantime come to nothing. */
  function step(run: (one: Opened) => Promise<unknown>) {
    opened
      .then(one => (destroyed ? undefined : run(one)))
      .catch(error => {
        if (!destroyed) console.warn('[window] Chromium refused a step:', error.message);
      });
  }

  function mayClose() {
    let refused = false;
    const refuse = () => {
      refused = true;
    };
    events.emit('close', { refuse });
    return !refused || (inBackground && isQuitting());
  }

  function destroy() {
    if (destroyed) return;
    destroyed = true;
    onClosed(opened.then(({ page }) => page.close()).catch(() => {}));
    events.emit('closed');
  }

  /** The streamer closed it, or Chromium ended. */
  function closedBy(page: Page) {
    if (destroyed || page === crashed) return;
    if (mayClose()) return destroy();
    // Chromium holds no window that the streamer closes: a hidden one takes its place.
    visible = false;
    opened = begin();
    window.load(page.url()).catch(() => {});
  }

  const window: ShellWindow = {
    id,
    inBackground,
    underWay: browser.underWay,
    async load(next) {
      address = sentTo = new URL(next).href;
      loading = true;
      const { page } = await opened;
      if (destroyed) throw new Error('The window is closed.');
      // How long is too long, callers say.
      await page.goto(next, { timeout: 0 });
    },
    address: () => address,
    title: () => title,
    isLoading: () => loading,
    show() {
      visible = true;
      step(one => place(one, { windowState: 'normal' }));
    },
    hide() {
      visible = false;
      step(one => place(one, { windowState: 'minimized' }));
    },
    focus: () => step(({ page }) => page.bringToFront()),
    restore: () => step(one => place(one, { windowState: 'normal' })),
    close() {
      if (!destroyed && mayClose()) destroy();
    },
    destroy,
    isDestroyed: () => destroyed,
    isVisible: () => visible && !destroyed,
    // Chromium doesn't tell what the streamer did to a window.
    isMinimized: () => false,
    resize: (width, height) => step(one => resize(one, width, height)),
    place: () => null,
    setTitle(next) {
      title = next;
      step(({ page }) => page.evaluate(`document.title = ${JSON.stringify(next)}`));
    },
    // Profiles whose windows are muted are muted as a whole.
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
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      return result.value;
    },
    async capturePng() {
      // Chromium forgets the question when the page it was asked of makes room for the next.
      if (loading) return Buffer.alloc(0);
      const { devtools } = await opened;
      const { data } = await devtools.send('Page.captureScreenshot', { format: 'png' });
      return Buffer.from(data, 'base64');
    },
    setPopUpRule(tell) {
      tellPopUp = tell;
    },
    async devtools() {
      const { page } = await opened;
      return createDevtools(await page.context().newCDPSession(page));
    },
    on: events.on,
  };
  return window;
}
