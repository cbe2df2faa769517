import { app, autoUpdater, BrowserWindow, type Display, screen } from 'electron';
import { createEvents } from '../../lib/events.ts';
import type { DevtoolsSession, ShellWindow, WindowEvents, WindowOptions } from '../types.ts';
import { answerRightClicks } from './menu.ts';

const wrappers = new WeakMap<BrowserWindow, ShellWindow>();
/** Scripts of the app and of the page don't see each other's variables there. */
const ISOLATED_WORLD = 1001;

export const wrapperOf = (window: BrowserWindow) => wrappers.get(window);
let quitting = false;
const quit = () => {
  quitting = true;
};
app.on('before-quit', quit);
/** The quit was called off. */
export const goOn = () => {
  quitting = false;
};
// On macOS an update closes the windows before the app quits.
autoUpdater.on('before-quit-for-update', quit);

/** Electron lists them in no order that it promises. */
export const windows = () =>
  BrowserWindow.getAllWindows()
    .flatMap(window => wrapperOf(window) ?? [])
    .sort((a, b) => a.id - b.id);

/** The screen that a window stood on. Beside every screen it would never be found again: one may have been taken away. */
function screenAt({ place, width, height }: WindowOptions) {
  if (!place) return undefined;
  const [x, y] = [place.x + width / 2, place.y + height / 2];
  return screen
    .getAllDisplays()
    .find(
      ({ bounds }) =>
        x > bounds.x && x < bounds.x + bounds.width && y > bounds.y && y < bounds.y + bounds.height,
    );
}

/** What the system enlarges a screen by, it lacks in pixels: a window of its usual size would run off it. */
const fitted = ({ bounds }: Display, { width, height }: Pick<WindowOptions, 'width' | 'height'>) => ({
  width: Math.min(width, bounds.width),
  height: Math.min(height, bounds.height),
});

export function createElectronWindow(options: WindowOptions): ShellWindow {
  const placedOn = screenAt(options);
  const display = placedOn ?? screen.getPrimaryDisplay();
  const { width, height } = fitted(display, options);
  const window = new BrowserWindow({
    width,
    height,
    ...(placedOn && options.place),
    ...(width < options.width && { x: display.bounds.x }),
    ...(height < options.height && { y: display.bounds.y }),
    minWidth: options.minWidth,
    minHeight: options.minHeight,
    title: options.title,
    backgroundColor: options.background,
    // Electron reads a switch that is there but undefined as false: windows would lose their frame.
    frame: options.frame ?? true,
    transparent: options.transparent ?? false,
    hasShadow: options.shadow ?? true,
    show: !options.hidden,
    // On a Mac, only a panel stands above a game in full screen.
    ...(options.onTop && process.platform === 'darwin' && { type: 'panel' }),
    webPreferences: {
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      backgroundThrottling: !options.keepRunningInBackground,
      partition: options.partition,
    },
  });
  // Electron cuts a new window to the room beside the taskbar, and what is drawn over a whole game needs all of it.
  if (options.frame === false) window.setSize(width, height);
  if (process.platform !== 'darwin') window.setMenuBarVisibility(false);
  if (options.onTop) window.setAlwaysOnTop(true, 'screen-saver');
  if (options.muted) window.webContents.setAudioMuted(true);
  const wrapper = wrap(window, options.inBackground ?? false);
  wrappers.set(window, wrapper);
  answerRightClicks(window.webContents);
  return wrapper;
}

function wrap(window: BrowserWindow, inBackground: boolean): ShellWindow {
  const page = window.webContents;
  return {
    id: window.id,
    inBackground,
    underWay: Promise.resolve(),
    load: address => window.loadURL(address),
    address: () => page.getURL(),
    title: () => window.getTitle(),
    isLoading: () => page.isLoading(),
    show: () => window.show(),
    hide: () => window.hide(),
    focus: () => window.focus(),
    restore: () => window.restore(),
    close: () => window.close(),
    destroy: () => window.destroy(),
    isDestroyed: () => window.isDestroyed(),
    isVisible: () => window.isVisible(),
    isMinimized: () => window.isMinimized(),
    resize(width, height) {
      const room = fitted(screen.getDisplayMatching(window.getBounds()), { width, height });
      window.setSize(room.width, room.height);
    },
    place() {
      const { x, y } = window.getBounds();
      return { x, y };
    },
    setTitle: title => window.setTitle(title),
    setMuted: muted => page.setAudioMuted(muted),
    setClickThrough: (on, hearsMoves = false) =>
      window.setIgnoreMouseEvents(on, on && hearsMoves ? { forward: true } : undefined),
    run: (script, world = 'page') =>
      world === 'page'
        ? page.executeJavaScript(script)
        : page.executeJavaScriptInIsolatedWorld(ISOLATED_WORLD, [{ code: script }]),
    capturePng: async () => (await page.capturePage()).toPNG(),
    devtools: async () => attach(page.debugger),
    setPopUpRule(tell) {
      page.setWindowOpenHandler(({ url }) => {
        tell(url);
        return { action: 'deny' };
      });
    },
    on: listen(window, inBackground).on,
  };
}

function listen(window: BrowserWindow, inBackground: boolean) {
  const events = createEvents<WindowEvents>('window');
  const page = window.webContents;
  const refusable = (event: { preventDefault(): void }) => ({ refuse: () => event.preventDefault() });

  window.on('close', event => {
    const held = inBackground && quitting;
    events.emit('close', held ? { refuse() {} } : refusable(event));
  });
  window.on('closed', () => events.emit('closed'));
  window.on('unresponsive', () => events.emit('unresponsive'));
  window.on('responsive', () => events.emit('responsive'));
  window.on('page-title-updated', (event, title) =>
    events.emit('titleChange', { ...refusable(event), title }),
  );
  page.on('did-finish-load', () => events.emit('loaded'));
  page.on('did-fail-load', (_, code, description, address, mainFrame) =>
    events.emit('loadFailed', { code, description, address, mainFrame }),
  );
  page.on('render-process-gone', (_, details) => events.emit('pageGone', details));
  page.on('will-navigate', event => events.emit('navigate', { ...refusable(event), address: event.url }));
  page.on('will-redirect', event => {
    if (event.isMainFrame) events.emit('navigate', { ...refusable(event), address: event.url });
  });
  page.on('did-navigate', (_, address) => events.emit('navigated', address));
  page.on('did-navigate-in-page', (_, address, mainFrame) => {
    if (mainFrame) events.emit('navigated', address);
  });
  page.on('console-message', ({ level, message, lineNumber, sourceId }) =>
    events.emit('console', {
      level: level === 'warning' ? 'warn' : level,
      text: message,
      source: sourceId,
      line: lineNumber,
    }),
  );
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  return events;
}

function attach(tool: Electron.Debugger): DevtoolsSession {
  tool.attach('1.3');
  return {
    // Electron refuses an empty name, which stands for the page itself.
    send: (method, params, target) => tool.sendCommand(method, params, target || undefined),
    onMessage(listener) {
      const heard = (_: unknown, method: string, params: Record<string, unknown>, target: string) =>
        listener(method, params, target);
      tool.on('message', heard);
      return () => tool.off('message', heard);
    },
    onDetached(listener) {
      const heard = (_: unknown, reason: string) => listener(reason);
      tool.on('detach', heard);
      return () => tool.off('detach', heard);
    },
    close: () => tool.detach(),
  };
}
