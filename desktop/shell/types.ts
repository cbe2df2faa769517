/**
 * The only door to the desktop shell that runs the app. Electron implements it on Windows and macOS, an
 * installed Chromium everywhere else and in every test. A shell makes calls; the app's rules stand elsewhere.
 */

export interface Shell {
  readonly kind: 'electron' | 'chromium';
  readonly app: AppFacts;
  readonly paths: Paths;
  readonly secrets: Secrets;
  readonly dialogs: Dialogs;
  /** Null where this shell has no global shortcuts. */
  readonly shortcuts: Shortcuts | null;
  /** Null on every other system. */
  readonly mac: MacOnly | null;
  /** What a right-click offers in any window. Null where the browser has a menu of its own. */
  readonly setRightClickMenu: ((items: (click: RightClick) => MenuItem[]) => void) | null;

  /** False when another copy holds the lock on the user data folder; it has then been handed our arguments. */
  takeLock(): Promise<boolean>;
  /** Throws when the system refuses, and answers false where this shell can't ask it. */
  registerLinkScheme(scheme: string, launch?: { executable: string; args: string[] }): boolean;
  allowSoundWithoutGesture(): void;
  whenReady(): Promise<void>;
  isReady(): boolean;
  /** Orderly: "beforeQuit", then the windows, then "willQuit", then the end of the process. */
  quit(): void;
  /** At once, without events. */
  exit(code: number): never;

  on<E extends keyof ShellEvents>(event: E, listener: (...args: ShellEvents[E]) => void): () => void;

  createWindow(options: WindowOptions): ShellWindow;
  /** Every window that exists, the hidden ones included, oldest first. */
  windows(): ShellWindow[];
  /** A web profile of its own, as "persist:facebook-page"; no name gives the app's default one. */
  partition(name?: string): Partition;

  /** Always called as `shell.openExternal(…)`, so that test runs can replace it. */
  openExternal(address: string): Promise<void>;
  openPath(path: string): Promise<{ ok: boolean; error?: string }>;
  revealFile(path: string): void;
  /** The computer doesn't fall asleep by itself while it is on; its screen may go dark. */
  keepAwake(on: boolean): void;
  /** False when this computer shows no notifications. */
  notify(notice: { title: string; body: string; silent?: boolean; onClick?: () => void }): boolean;
  /** Null where the app can't update itself. */
  openUpdater(): Promise<Updater | null>;
}

export interface AppFacts {
  packaged: boolean;
  /** Installed from the Microsoft Store, which updates it and declares its link scheme. */
  storeCopy: boolean;
  version: string;
  /** The token that only the app's own windows carry in their user agent, as "Electron/45.0.0". */
  userAgentToken: string;
  /** The computer's languages, the preferred one first, as "de-AT". */
  languages(): string[];
  /** Each empty while it is unknown. `shell` belongs to `shellName`, `engine` is the web engine's. */
  versions(): { shellName: string; shell: string; engine: string; runtime: string };
}

export interface Paths {
  userData(): string;
  /** Only before anything has been read from the old one. */
  setUserData(folder: string): void;
  /** The system's folder for application data, which holds the user data folder. */
  appData(): string;
  /** What ships beside the program. */
  resources(): string;
  downloads(): string;
}

export interface ShellEvents {
  /** Another launch handed over its arguments. */
  secondLaunch: [argv: string[]];
  /** `refuse` calls the quit off. Null where a signal ends the app: nobody is there to be asked. */
  beforeQuit: [refuse: (() => void) | null];
  /** The windows are gone. The process ends once all that is held has settled, or after five seconds. */
  willQuit: [hold: (work: Promise<unknown>) => void];
  /** No window is left, or none but those in the background. */
  allWindowsClosed: [];
  /** A click on the macOS Dock icon. */
  reopen: [];
  suspend: [];
  resume: [];
  /** The system shuts down, or the streamer's log-on ends (shut down, restart, log off). */
  shutdown: [];
  windowCreated: [window: ShellWindow];
  windowFocused: [window: ShellWindow];
  /** A helper process of the shell itself ended; a page's own process is the window's "pageGone". */
  childProcessGone: [details: { type: string; reason: string; exitCode: number; name?: string }];
}

/** The upper left corner of a window. */
export interface Place {
  x: number;
  y: number;
}

export interface WindowOptions {
  width: number;
  height: number;
  /** Without one, or where no screen is any more, it opens in the middle. Chromium finds its own. */
  place?: Place;
  minWidth?: number;
  minHeight?: number;
  title?: string;
  background?: string;
  /** Without one the page fills the whole window. Chromium keeps its frame, as it does the next three. */
  frame?: boolean;
  transparent?: boolean;
  shadow?: boolean;
  /** Above every other window, a full-screen game included. */
  onTop?: boolean;
  /** Made without being shown; Chromium can only minimise it. */
  hidden?: boolean;
  /** Nobody works in it: it doesn't keep the app open, and can't refuse to close once the app quits. */
  inBackground?: boolean;
  muted?: boolean;
  /** Timers and animations keep their speed while nobody sees the window. */
  keepRunningInBackground?: boolean;
  /** The web profile's name; without one the app's own. */
  partition?: string;
}

/** Pages never see the main process. */
export interface ShellWindow {
  readonly id: number;
  readonly inBackground: boolean;
  /** Ends once the window comes up by itself. Whatever keeps this process busy before that delays it. */
  readonly underWay: Promise<void>;
  load(address: string): Promise<void>;
  address(): string;
  title(): string;
  isLoading(): boolean;
  show(): void;
  hide(): void;
  focus(): void;
  restore(): void;
  close(): void;
  /** Without asking the page or the "close" listeners. */
  destroy(): void;
  isDestroyed(): boolean;
  isVisible(): boolean;
  isMinimized(): boolean;
  resize(width: number, height: number): void;
  /** Null where the shell can't tell. */
  place(): Place | null;
  setTitle(title: string): void;
  setMuted(muted: boolean): void;
  /** Clicks fall through to the window below; moves still reach the page. */
  /** `hearsMoves`: its page follows the mouse all the same, for which Windows asks the app at each move on the PC. */
  setClickThrough(on: boolean, hearsMoves?: boolean): void;
  /** Runs in the page's own world, or in one that the page can't see into. */
  run(script: string, world?: 'page' | 'isolated'): Promise<unknown>;
  /** Empty while there is nothing to see yet. */
  capturePng(): Promise<Buffer>;
  /** A page never gets a window of its own. The last rule set hears of each one it asked for. */
  setPopUpRule(tell: (address: string) => void): void;
  devtools(): Promise<DevtoolsSession>;
  on<E extends keyof WindowEvents>(event: E, listener: (...args: WindowEvents[E]) => void): () => void;
}

/** Something that the listener can still refuse. */
interface Refusable {
  refuse(): void;
}

export interface WindowEvents {
  close: [event: Refusable];
  closed: [];
  loaded: [];
  loadFailed: [failure: { code: number; description: string; address: string; mainFrame: boolean }];
  unresponsive: [];
  responsive: [];
  /** The page's process ended by itself. */
  pageGone: [details: { reason: string; exitCode: number }];
  titleChange: [event: Refusable & { title: string }];
  /** The page, or a redirect on its way, leads to another address. */
  navigate: [event: Refusable & { address: string }];
  /** The page stands at another address, also when it moved there without a load. */
  navigated: [address: string];
  console: [line: { level: 'debug' | 'info' | 'warn' | 'error'; text: string; source: string; line: number }];
}

/** The DevTools protocol of one page. `target` names a worker or frame inside it, empty for the page itself. */
export interface DevtoolsSession {
  send(method: string, params?: Record<string, unknown>, target?: string): Promise<unknown>;
  onMessage(listener: (method: string, params: Record<string, unknown>, target: string) => void): () => void;
  onDetached(listener: (reason: string) => void): () => void;
  close(): void;
}

export interface Cookie {
  name: string;
  value: string;
  domain: string;
  path: string;
  /** Seconds since the epoch; none for a session cookie. */
  expires?: number;
  secure?: boolean;
  httpOnly?: boolean;
}

export interface WebRequest {
  address: string;
  /** The web engine's word: "media", "script", "font" … */
  type: string;
  /** The window that sent it, when it is known. */
  window: ShellWindow | null;
}

export interface Partition {
  /** For windows and requests from now on. Without a `userAgent`, that of a plain browser on this computer. */
  setIdentity(identity: { userAgent?: string; languages?: string }): void;
  /** Through the web view's own network stack, with the partition's cookies. */
  fetch(address: string, init?: FetchInit): Promise<Response>;
  cookies(filter?: { address?: string; domain?: string; name?: string }): Promise<Cookie[]>;
  onCookieChange(listener: (cookie: Cookie, removed: boolean) => void): () => void;
  clear(): Promise<void>;
  /** Signs out everywhere; what else sites have stored stays. */
  clearCookies(): Promise<void>;
  /** Answers false for every request that must not leave. */
  filterRequests(allow: ((request: WebRequest) => boolean) | null): void;
  /** Without a rule, nothing is granted. Permissions carry Electron's names: "media", "fullscreen" … */
  setPermissionRule(allow: (permission: string, address: string) => boolean): void;
}

export interface FetchInit {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
  signal?: AbortSignal;
}

export interface Secrets {
  /**
   * Where the system may ask the streamer first: opens what is sealed so, and all else from then on. Without an answer,
   * the storage isn't available.
   */
  unlock?(sealed: readonly string[]): Promise<void>;
  /** Whether the system's protected storage can be used right now. */
  available(): boolean;
  /** Base64. */
  seal(text: string): string;
  /** Throws when the text was sealed elsewhere or by someone else. */
  open(sealed: string): string;
}

export interface Dialogs {
  /** Answers the index of the chosen button; a dismissed box answers `cancel`. */
  ask(box: Question): Promise<number>;
  showError(title: string, text: string): void;
  /** Empty when nothing was picked, null when this computer has no file picker. */
  pickFiles(options: {
    title?: string;
    /** A folder, which may also be made in the box. */
    folder?: boolean;
    many?: boolean;
    startIn?: string;
    filters?: { name: string; extensions: string[] }[];
  }): Promise<string[] | null>;
}

export interface Question {
  kind: 'info' | 'question' | 'warning' | 'error';
  title: string;
  message: string;
  detail?: string;
  buttons: string[];
  preferred?: number;
  cancel?: number;
}

export interface Shortcuts {
  /** "taken": another program holds the keys. "unreadable": they name no shortcut. */
  register(keys: string, onPress: () => void): 'registered' | 'taken' | 'unreadable';
  unregister(keys: string): void;
  unregisterAll(): void;
}

/** What the system does by itself, with its usual shortcut. */
export type MenuRole =
  | 'hide'
  | 'hideOthers'
  | 'unhide'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'selectAll'
  | 'reload'
  | 'toggleDevTools'
  | 'resetZoom'
  | 'zoomIn'
  | 'zoomOut'
  | 'togglefullscreen'
  | 'minimize'
  | 'zoom'
  | 'close'
  | 'front';

export type MenuItem =
  | { kind: 'separator' }
  | { kind: 'role'; role: MenuRole; label: string }
  | { kind: 'action'; label: string; keys?: string; run(): void };

export interface Menu {
  label: string;
  items: MenuItem[];
}

export interface RightClick {
  isEditable: boolean;
  hasSelection: boolean;
  /** For a misspelled word. */
  suggestions: string[];
  replaceWord(word: string): void;
}

export interface MacOnly {
  /** The first one is the application menu. */
  setMenu(menus: Menu[]): void;
  /** The languages that the system shows this app's own menus in, from the next start; null follows the system. */
  setMenuLanguages(codes: string[] | null): void;
  /** The processor's own kind, also when an Intel copy runs translated. */
  chip(): 'arm64' | 'x64';
}

export interface UpdaterEvents {
  checking: [];
  available: [info: { version: string }];
  none: [];
  progress: [info: { percent: number }];
  downloaded: [info: { version: string }];
  error: [error: Error];
}

export interface UpdaterLog {
  info(text: string): void;
  warn(text: string): void;
  error(text: string): void;
}

/** Downloads only when told to, and only the changed parts where it can. */
export interface Updater {
  setLog(log: UpdaterLog): void;
  setInstallOnQuit(on: boolean): void;
  check(): Promise<void>;
  /** Fails with the message "cancelled" after `cancelDownload`. */
  download(): Promise<void>;
  cancelDownload(): void;
  /** Without the installer's own screens, and the app opens again afterwards. */
  quitAndInstall(): void;
  on<E extends keyof UpdaterEvents>(event: E, listener: (...args: UpdaterEvents[E]) => void): () => void;
}

/** The argument with which an installer asks the running copy to make room. */
export const QUIT_FOR_UPDATE = '--quit-for-update';
