/** Stands in for Electron's own module: what the app asks of it is told to the test, in its order. */
import { EventEmitter } from 'node:events';
import { createRequire, registerHooks } from 'node:module';
import { join } from 'node:path';

/**
 * The last two arguments of the command line are the platform to pretend and the folder that
 * stands for all of the app's paths.
 */
const [platform, home] = process.argv.slice(-2) as [string, string];
/**
 * `process.send` exists only in a process that was started with an IPC channel. Without one,
 * telling does nothing.
 */
const tell = (name: string, ...details: unknown[]) => void process.send?.([name, ...details]);

// Whoever asks for `electron` gets this very module, so the app's code shares `app`, `ready` and
// the open windows with the message handler at the end. `shortCircuit` tells Node that the other
// resolvers are left out on purpose.
registerHooks({
  resolve: (name, context, next) =>
    name === 'electron' ? { url: import.meta.url, shortCircuit: true } : next(name, context),
});
Object.defineProperty(process, 'platform', { value: platform });
Object.assign(process.versions, { electron: '43.1.0', chrome: '146.0.1' });
Object.assign(process, { resourcesPath: home });
// An installed copy knows only the real services.
const dns = createRequire(import.meta.url)('node:dns');
/**
 * Taken before it is replaced, or the new lookup would call itself without end.
 */
const { lookup } = dns;
// Only the two local names are looked up as they are. Any other host becomes a name under
// `.invalid`, which is reserved and never resolves, so the app sees a failed lookup and reaches no
// real service.
dns.lookup = (host: string, ...rest: unknown[]) =>
  lookup(host === '127.0.0.1' || host === 'localhost' ? host : 'nowhere.invalid', ...rest);

const AGENT =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) Sendaro/1.0.0 Chrome/146.0.1.2 Electron/43.1.0 Safari/537.36';

/**
 * Turns true only in `whenReady`, and never back.
 */
let ready = false;
/** What real Electron refuses before its time. */
function needsReady(what: string) {
  if (!ready) throw new Error(`${what} can't be used before the app is ready`);
}

/** Whatever is asked of a window, or of its page, once it is closed fails as in Electron. */
const mortal = <Target extends object>(target: Target, isGone: () => boolean): Target =>
  new Proxy(target, {
    // Plain fields can still be read after the end, and `isDestroyed` must still answer then.
    // Every other function is wrapped. Whether the target is gone is checked at the call and not
    // at the reading, so a method picked up while the window was open fails later too.
    get(_, name) {
      const value = Reflect.get(target, name);
      if (typeof value !== 'function' || name === 'isDestroyed') return value;
      return (...args: unknown[]) => {
        if (isGone()) throw new TypeError('Object has been destroyed');
        // Called on the target and not on the proxy, so a window's own methods can go on using
        // `this` while it is closing.
        return value.apply(target, args);
      };
    },
  });

const folders = new Map<string, string>();
class App extends EventEmitter {
  isPackaged = true;
  runningUnderARM64Translation = false;
  commandLine = { appendSwitch: (name: string) => tell('switch', name) };
  isReady = () => ready;
  getVersion = () => '1.0.0';
  getName = () => 'Sendaro';
  getLocale = () => 'en-US';
  getPreferredSystemLanguages = () => ['en-US'];
  getAppPath = () => home;
  getPath = (name: string) => folders.get(name) ?? join(home, name);
  setPath = (name: string, path: string) => void folders.set(name, path);
  /**
   * Tells `ready` along with the id, so that the test can see whether the app set it before or
   * after it was ready.
   */
  setAppUserModelId = (id: string) => tell('appId', id, ready);
  setAsDefaultProtocolClient = () => true;
  requestSingleInstanceLock = () => true;
  exit = (code: number) => process.exit(code);
  relaunch = () => tell('relaunch');
  /**
   * Lets one turn of the event loop pass first, so what the app does right after its start still
   * runs while `ready` is false.
   */
  async whenReady() {
    await new Promise(setImmediate);
    ready = true;
  }
  isQuitting = false;
  /**
   * Closes the first window, says `closing` while the others are still open, then closes those.
   * The list is copied from `open` beforehand, so a window that is opened during `closing` isn't
   * closed along with them. The last window to go calls `end` from its `destroy`; with no window
   * at all, `end` is called right here.
   */
  quit() {
    if (this.isQuitting) return;
    this.isQuitting = true;
    this.emit('before-quit', {});
    if (open.size === 0) return this.end();
    const [first, ...others] = open;
    first?.close();
    this.emit('closing');
    for (const window of others) window.close();
  }
  /** Once no window is left. */
  end() {
    // A listener can hold the quitting back, for example to finish its work first. `isQuitting`
    // then falls back to false, since `quit` would otherwise return at once when the app calls it
    // again.
    let held = false;
    this.emit('will-quit', {
      preventDefault() {
        held = true;
      },
    });
    if (!held) process.exit(0);
    this.isQuitting = false;
  }
}
export const app = new App();

const partitions = new Map<string, ReturnType<typeof createSession>>();
const createSession = (name: string) => ({
  getUserAgent: () => AGENT,
  setUserAgent: (agent: string) => tell('agent', name, agent),
  setPermissionRequestHandler() {},
  setPermissionCheckHandler() {},
  webRequest: { onBeforeRequest() {} },
  cookies: Object.assign(new EventEmitter(), { get: async () => [] }),
});
const ownSession = createSession('');
export const session = {
  // A getter, so that the check comes when the app reads the session and not when it imports this
  // module.
  get defaultSession() {
    needsReady('session');
    return ownSession;
  },
  fromPartition(name: string) {
    needsReady('session');
    // The same name gives the same session each time, so listeners added to its cookies are found
    // again.
    const one = partitions.get(name) ?? createSession(name);
    partitions.set(name, one);
    return one;
  },
};

interface Bounds {
  x: number;
  y: number;
  width: number;
  height: number;
}
interface Made extends Partial<Bounds> {
  title?: string;
  type?: string;
}
/**
 * Holds the windows as the app has them, that is the proxies. Looking for a bare window in here
 * finds nothing, which is why the class asks for `this.held` throughout.
 */
const open = new Set<BrowserWindow>();
export class BrowserWindow extends EventEmitter {
  static getAllWindows = () => [...open];
  static getFocusedWindow = () => null;
  static made = 0;
  /**
   * Counts from 1 over the whole run; the id of a closed window is not used again.
   */
  id = ++BrowserWindow.made;
  address = '';
  bounds: Bounds;
  /** The window as the app holds it. */
  held: BrowserWindow = mortal(this, () => !open.has(this.held));
  page = Object.assign(new EventEmitter(), {
    getURL: () => this.address,
    isLoading: () => false,
    setWindowOpenHandler() {},
    setAudioMuted() {},
    executeJavaScript: async (script: string) => tell('ran', script),
    replaceMisspelling: (word: string) => tell('replaced', word),
  });
  /**
   * The app gets the page that fails once the window is closed. The window itself keeps the bare
   * `page`, so `loadURL` can still emit on it if the window went away while the answer was under
   * way.
   */
  webContents = mortal(this.page, () => !open.has(this.held));
  constructor({ title, type, width = 800, height = 600, x = 0, y = 0 }: Made) {
    // Stands before `super()`, after which the fields are set, so a window that is refused uses up
    // no id.
    needsReady('BrowserWindow');
    super();
    this.bounds = { x, y, width, height };
    open.add(this.held);
    tell('window', title ?? '', type ?? '', `${width}×${height}`);
    // biome-ignore lint/correctness/noConstructorReturn: the app gets the one that ends with the window.
    return this.held;
  }
  /**
   * Really fetches the address but draws nothing: the test is told the status and the text the
   * app's server gave. A failed fetch rejects before `did-finish-load` is emitted.
   */
  async loadURL(address: string) {
    this.address = address;
    const answer = await fetch(address);
    tell('loaded', answer.status, await answer.text());
    this.page.emit('did-finish-load');
  }
  /**
   * Asks the listeners first, and any of them can keep the window open. `destroy` doesn't ask.
   */
  close() {
    let stays = false;
    this.emit('close', {
      preventDefault() {
        stays = true;
      },
    });
    if (!stays) this.destroy();
  }
  destroy() {
    // A window that is already gone is no longer in the set, so `closed` is emitted once at most.
    if (!open.delete(this.held)) return;
    this.emit('closed');
    // Looked at after `closed`, whose listeners may have opened another window. Only when none is
    // left does the app end, if it is quitting, or hear `window-all-closed`, if it isn't.
    if (open.size > 0) return;
    if (app.isQuitting) app.end();
    else app.emit('window-all-closed');
  }
  getBounds = () => this.bounds;
  getTitle = () => '';
  isDestroyed = () => !open.has(this.held);
  isVisible = () => true;
  isMinimized = () => false;
  setAlwaysOnTop() {}
  setMenuBarVisibility = (on: boolean) => tell('menu bar', on);
  setIgnoreMouseEvents() {}
  setSize(width: number, height: number) {
    this.bounds = { ...this.bounds, width, height };
  }
  setTitle() {}
  show() {}
  hide() {}
  focus() {}
  restore() {}
}

interface Item {
  label?: string;
  role?: string;
  click?: () => void;
  submenu?: Item[];
}
export const Menu = {
  buildFromTemplate: (items: Item[]) => ({
    items,
    // Tells the labels and picks the first item at once, as if somebody had clicked it.
    popup() {
      tell(
        'popup',
        items.map(({ label }) => label ?? ''),
      );
      items[0]?.click?.();
    },
  }),
  setApplicationMenu(menu: { items: Item[] } | null) {
    // A menu of null counts as one without items. Told are `ready`, the labels of the top row, and
    // the roles from the submenus in one flat list; items without a role drop out of it.
    const { items = [] } = menu ?? {};
    const names = items.map(({ label }) => label);
    tell(
      'menu',
      ready,
      names,
      items.flatMap(({ submenu = [] }) => submenu).flatMap(({ role }) => role ?? []),
    );
  },
};

export class Notification extends EventEmitter {
  static isSupported = () => true;
  constructor() {
    needsReady('Notification');
    super();
  }
  show() {}
}
export const autoUpdater = new EventEmitter();
export const powerMonitor = Object.assign(new EventEmitter(), {
  on(name: string, listener: () => void) {
    needsReady('powerMonitor');
    // Goes to the prototype's method, because `powerMonitor.on` is this function and would call
    // itself.
    return EventEmitter.prototype.on.call(powerMonitor, name, listener);
  },
});
export const powerSaveBlocker = { start: () => 1, stop() {} };
/** Enlarged to 125 %. */
const display = { bounds: { x: 0, y: 0, width: 1536, height: 864 } };
export const screen = {
  getAllDisplays() {
    needsReady('screen');
    return [display];
  },
  // Goes through `getAllDisplays`, so it is refused before the app is ready as well.
  getPrimaryDisplay: () => screen.getAllDisplays()[0],
  getDisplayMatching: () => display,
};
export const net = {};
export const dialog = { showErrorBox: (...texts: string[]) => tell('error', ...texts) };
export const globalShortcut = {
  register() {
    needsReady('globalShortcut');
    return true;
  },
  unregister() {},
  unregisterAll() {},
};
/** Its answers in place would hold up the app while macOS asks for a password. */
export const safeStorage = {
  async isAsyncEncryptionAvailable() {
    needsReady('safeStorage');
    return true;
  },
  encryptStringAsync: async (text: string) => Buffer.from(text),
  decryptStringAsync: async (sealed: Buffer) => ({ result: String(sealed), shouldReEncrypt: false }),
  // The synchronous way throws, so a test fails as soon as the app takes it instead of
  // `decryptStringAsync`.
  decryptString() {
    throw new Error('the app waits for the keychain');
  },
};
export const shell = { openExternal: async () => {}, openPath: async () => '', showItemInFolder() {} };
export const systemPreferences = { setUserDefault() {}, removeUserDefault() {} };

/** What a streamer does, as the test says it. */
process.on('message', (what: string) => {
  if (what === 'quit') return app.quit();
  // Only lays the return in wait: it happens at the next `closing`, in the middle of a `quit` that
  // closes windows. This message must therefore come before the one that quits.
  if (what === 'come back') {
    app.once('closing', () => {
      app.emit('activate');
      app.emit('second-instance', {}, ['Sendaro']);
    });
    return;
  }
  // Any other message opens the context menu over a misspelled word in the oldest window still
  // open. With no window nothing happens.
  const [window] = open;
  window?.webContents.emit(
    'context-menu',
    {},
    { isEditable: true, selectionText: '', misspelledWord: 'helo', dictionarySuggestions: ['hello'] },
  );
});
