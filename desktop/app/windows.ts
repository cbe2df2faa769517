import { WINDOW_KEY } from '#shared/windowKey.ts';
import type { Shell, ShellWindow } from '../shell/index.ts';
import type { Links } from './links.ts';
import type { WindowControls, WindowSize } from './windowControls.ts';
import type { WindowPlaces } from './windowPlaces.ts';
import { MOVING_PAGE, sizeOf, WINDOWS, type WindowKind, type WindowRow } from './windowTable.ts';

interface Deps {
  shell: Pick<Shell, 'createWindow'>;
  /** The local server's port. */
  port: number;
  links: Pick<Links, 'isOwnPage'>;
  /** By which the server knows the main window. */
  windowKey: string;
  places: WindowPlaces;
}

/** After its page has loaded, the main window still needs a moment to listen. */
const LISTENS_AFTER_MS = 1500;

/** A page that dies again so soon would do so forever. */
const CRASHES_APART_MS = 60_000;

/** The app's seven windows, at most one of each kind. */
export function createWindows({ shell, port, links, windowKey, places }: Deps) {
  const slots = new Map<WindowKind, ShellWindow>();

  function openWindow(kind: WindowKind) {
    const window = slots.get(kind);
    return window && !window.isDestroyed() ? window : null;
  }

  /** A failed load is told by the window watch. */
  function load(window: ShellWindow, path: string) {
    // On a Mac the app starts on without the window that was closed meanwhile.
    if (window.isDestroyed()) return;
    window.load(`http://127.0.0.1:${port}${path}`).catch(() => {});
  }

  /** An empty window looks like a dead app; closing it can end the app, and with it the overlays on stream. */
  function bringBackAfterCrash(kind: WindowKind, window: ShellWindow) {
    let lastCrash = Number.NEGATIVE_INFINITY;
    window.on('pageGone', ({ reason }) => {
      const isFirst = Date.now() - lastCrash > CRASHES_APART_MS;
      lastCrash = Date.now();
      if (reason === 'clean-exit' || !isFirst) return;
      setImmediate(() => {
        if (window.isDestroyed()) return;
        const address = window.address();
        // The page begins as its address says, whatever it had asked for before.
        if (kind === 'vr') window.setClickThrough(new URL(address).searchParams.has('ct'), true);
        window.load(address).catch(() => {});
      });
    });
  }

  /** Over the shell's own line to the page: other users of this PC can read arguments, addresses and cookies. */
  function handKey(window: ShellWindow) {
    window.on('loaded', () => {
      if (!links.isOwnPage(window.address())) return;
      window
        .run(`globalThis.${WINDOW_KEY} = ${JSON.stringify(windowKey)};`)
        .catch(error => console.warn("[window] the main window didn't get its key:", error.message));
    });
  }

  function keepPlace(kind: WindowKind, window: ShellWindow) {
    const place = window.place();
    if (place) places.keep(kind, place);
  }

  function make(
    kind: WindowKind,
    size: WindowSize = {},
    { path = '', clickThrough = false, served = null as Promise<unknown> | null } = {},
  ) {
    const { pinnedTitle, smallest: _, path: page, clickThrough: always, ...look }: WindowRow = WINDOWS[kind];
    const window = shell.createWindow({
      title: pinnedTitle,
      ...look,
      ...sizeOf(kind, size),
      ...(always && { place: places.of(kind) }),
    });
    slots.set(kind, window);
    if (always || clickThrough) window.setClickThrough(true, kind === 'vr');
    window.on('closed', () => {
      if (slots.get(kind) === window) slots.delete(kind);
    });
    // It can only be found by looking for it, and is dragged into its place with some care.
    if (always) window.on('close', () => keepPlace(kind, window));
    bringBackAfterCrash(kind, window);
    if (kind === 'main') handKey(window);
    if (pinnedTitle) window.on('titleChange', event => event.refuse());
    if (served) void served.then(() => load(window, page));
    else load(window, path || page);
    return window;
  }

  function resize(kind: WindowKind, size: WindowSize) {
    const window = openWindow(kind);
    if (!window) return false;
    const { width, height } = sizeOf(kind, size);
    try {
      window.resize(width, height);
      return true;
    } catch {
      return false;
    }
  }

  const close = (kind: WindowKind) => openWindow(kind)?.close();

  function bringUp(kind: WindowKind, size: WindowSize) {
    const window = openWindow(kind);
    if (!window) return void make(kind, size);
    resize(kind, size);
    window.focus();
  }

  /** While the app starts, the window stands there already and waits for its page to be `served`. */
  function showMain(served: Promise<unknown> | null = null) {
    const window = openWindow('main');
    if (!window) return make('main', {}, { served });
    if (window.isMinimized()) window.restore();
    if (!window.isVisible()) window.show();
    window.focus();
    return window;
  }

  function openAppPage(tab: string, then = '') {
    const window = showMain();
    const detail = JSON.stringify({ tab: String(tab) });
    const script = `dispatchEvent(new CustomEvent('sendaro:open-tab', { detail: ${detail} }));${then}`;
    const run = () => {
      if (!window.isDestroyed()) window.run(script).catch(() => {});
    };
    if (!window.isLoading()) return run();
    const stop = window.on('loaded', () => {
      stop();
      setTimeout(run, LISTENS_AFTER_MS).unref();
    });
  }

  /** The element may come a moment after its page. */
  function openPageAt(page: string, elementId?: string) {
    const seek = `(function seek(tries) {
      const element = document.getElementById(${JSON.stringify(elementId)});
      if (element) element.scrollIntoView({ block: 'center', behavior: 'smooth' });
      else if (tries > 0) setTimeout(seek, 250, tries - 1);
    })(16);`;
    openAppPage(page, elementId && seek);
  }

  const controls: WindowControls = {
    openDocksWindow() {
      const window = openWindow('docks');
      if (window) window.focus();
      else make('docks');
    },

    openVrWindow({ clickThrough = false, debug = false, ...size }) {
      const path = `${WINDOWS.vr.path}${clickThrough ? '&ct=1' : ''}${debug ? '&debug=1' : ''}`;
      const window = openWindow('vr');
      if (!window) return void make('vr', size, { path, clickThrough });
      load(window, path);
      window.setClickThrough(clickThrough, true);
      if (size.width || size.height) resize('vr', size);
      window.focus();
    },
    // The page asks for clicks while the streamer works in it.
    setVrWindowInteractive: interactive => openWindow('vr')?.setClickThrough(!interactive, true),
    setVrWindowSize: (width, height) => resize('vr', { width, height }),
    closeVrWindow: () => close('vr'),

    openDesktopChatWindow: size => bringUp('desktopChat', size),
    setDesktopChatWindowSize: (width, height) => resize('desktopChat', { width, height }),
    closeDesktopChatWindow: () => close('desktopChat'),

    openVrDashboardWindow: size => bringUp('vrDashboard', size),
    setVrDashboardSize: (width, height) => void resize('vrDashboard', { width, height }),
    closeVrDashboardWindow: () => close('vrDashboard'),

    openGiftAlertWindow(size) {
      const window = openWindow('giftAlert');
      if (window) load(window, WINDOWS.giftAlert.path);
      bringUp('giftAlert', size);
    },
    setGiftAlertSize: (width, height) => resize('giftAlert', { width, height }),
    closeGiftAlertWindow: () => close('giftAlert'),

    moveWindow(kind, isMoving, size) {
      const window = openWindow(kind) ?? make(kind, size);
      window.setClickThrough(!isMoving);
      if (!isMoving) keepPlace(kind, window);
      load(window, isMoving ? `${MOVING_PAGE}&window=${kind}` : WINDOWS[kind].path);
      if (isMoving) window.focus();
    },
    openCustomScenesWindow: size => bringUp('customScenes', size),
    setCustomScenesWindowSize: (width, height) => resize('customScenes', { width, height }),
    closeCustomScenesWindow: () => close('customScenes'),

    showPreStreamCheck: () =>
      openAppPage('home', "setTimeout(() => dispatchEvent(new Event('sendaro:run-preflight')), 400);"),
    openAppPage,
  };

  return { controls, showMain, openPageAt };
}
