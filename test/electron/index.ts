/** Stands in for Electron's own module: what the app asks of it is told to the test, in its order. */
import { EventEmitter } from 'node:events';
import { createRequire, registerHooks } from 'node:module';
import { join } from 'node:path';

const [platform, home] = process.argv.slice(-2) as [string, string];
const tell = (name: string, ...details: unknown[]) => void process.send?.([name, ...details]);

registerHooks({
  resolve: (name, context, next) =>
    name === 'electron' ? { url: import.meta.url, shortCircuit: true } : next(name, context),
});
Object.defineProperty(process, 'platform', { value: platform });
Object.assign(process.versions, { electron: '43.1.0', chrome: '146.0.1' });
Object.assign(process, { resourcesPath: home });
// An installed copy knows only the real services.
const dns = createRequire(import.meta.url)('node:dns');
const { lookup } = dns;
dns.lookup = (host: string, ...rest: unknown[]) =>
  lookup(host === '127.0.0.1' || host === 'localhost' ? host : 'nowhere.invalid', ...rest);

const AGENT =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) Sendaro/1.0.0 Chrome/146.0.1.2 Electron/43.1.0 Safari/537.36';

let ready = false;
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
  setAppUserModelId = (id: string) => tell('appId', id, ready);
  setAsDefaultProtocolClient = () => true;
  requestSingleInstanceLock = () => true;
  exit = (code: number) => process.exit(code);
  async whenReady() {
    await new Promise(setImmediate);
    ready = true;
  }
  quit() {
    this.emit('before-quit', {});
    for (const window of [...open]) window.close();
    let held = false;
    this.emit('will-quit', {
      preventDefault() {
        held = true;
      },
    });
    if (!held) process.exit(0);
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
export const session = {
  defaultSession: createSession(''),
  fromPartition(name: string) {
    const one = partitions.get(name) ?? createSession(name);
    partitions.set(name, one);
    return one;
  },
};

const open = new Set<BrowserWindow>();
export class BrowserWindow extends EventEmitter {
  static getAllWindows = () => [...open];
  static getFocusedWindow = () => null;
  id = open.size + 1;
  address = '';
  webContents = Object.assign(new EventEmitter(), {
    getURL: () => this.address,
    setWindowOpenHandler() {},
    setAudioMuted() {},
    executeJavaScript: async (script: string) => tell('ran', script),
    replaceMisspelling: (word: string) => tell('replaced', word),
  });
  constructor({ title, type }: { title?: string; type?: string }) {
    super();
    open.add(this);
    tell('window', title ?? '', type ?? '');
  }
  async loadURL(address: string) {
    this.address = address;
    const answer = await fetch(address);
    tell('loaded', answer.status, await answer.text());
    this.webContents.emit('did-finish-load');
  }
  close() {
    this.emit('close', { preventDefault() {} });
    open.delete(this);
    this.emit('closed');
  }
  getTitle = () => '';
  isDestroyed = () => !open.has(this);
  isVisible = () => true;
  isMinimized = () => false;
  setAlwaysOnTop() {}
  setMenuBarVisibility = (on: boolean) => tell('menu bar', on);
  setIgnoreMouseEvents() {}
  setSize() {}
  show() {}
  focus() {}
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
    popup() {
      tell(
        'popup',
        items.map(({ label }) => label ?? ''),
      );
      items[0]?.click?.();
    },
  }),
  setApplicationMenu(menu: { items: Item[] } | null) {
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
  show() {}
}
export const autoUpdater = new EventEmitter();
export const powerMonitor = new EventEmitter();
export const powerSaveBlocker = { start: () => 1, stop() {} };
export const net = {};
export const dialog = { showErrorBox: (...texts: string[]) => tell('error', ...texts) };
export const globalShortcut = { register: () => true, unregister() {}, unregisterAll() {} };
export const safeStorage = {
  isEncryptionAvailable: () => true,
  encryptString: (text: string) => Buffer.from(text),
  decryptString: (sealed: Buffer) => sealed.toString(),
};
export const shell = { openExternal: async () => {}, openPath: async () => '', showItemInFolder() {} };
export const systemPreferences = { setUserDefault() {}, removeUserDefault() {} };

/** What a streamer does, as the test says it. */
process.on('message', (what: string) => {
  if (what === 'quit') return app.quit();
  const [window] = open;
  window?.webContents.emit(
    'context-menu',
    {},
    { isEditable: true, selectionText: '', misspelledWord: 'helo', dictionarySuggestions: ['hello'] },
  );
});
