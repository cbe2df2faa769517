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
  readonly shortcuts: Shortcuts;
  readonly mac: MacOnly;
  /** Null where the app doesn't update itself. */
  readonly updater: Updater | null;

  /** False when another copy holds the lock on the user data folder; it has then been handed our arguments. */
  takeLock(): Promise<boolean>;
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
  /** A web profile of its own; no name gives the app's default one. */
  partition(name?: string): Partition;

  /** Always called as `shell.openExternal(…)`, so that test runs can replace it. */
  openExternal(address: string): Promise<void>;
  openPath(path: string): Promise<{ ok: boolean; error?: string }>;
  revealFile(path: string): void;
  /** False when this computer shows no notifications. */
  notify(notice: { title: string; body: string; silent?: boolean; onClick?: () => void }): boolean;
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
  /** macOS opens a link in the running app. */
  openLink: [address: string];
  beforeQuit: [];
  willQuit: [];
  allWindowsClosed: [];
  /** A click on the macOS Dock icon. */
  reopen: [];
  suspend: [];
  resume: [];
  /** The system is shutting down. */
  shutdown: [];
  /** The streamer's log-on ends (shut down, restart, log off) while a window is open. */
  sessionEnd: [];
  windowCreated: [window: ShellWindow];
  childProcessGone: [details: { type: string; reason: string; exitCode: number; name?: string }];
}

export interface WindowOptions {
  width: number;
  height: number;
  minWidth?: number;
  minHeight?: number;
  title?: string;
  background?: string;
  frame?: boolean;
  transparent?: boolean;
  shadow?: boolean;
  /** Above every other window, a full-screen game included. */
  onTop?: boolean;
  /** Made without being shown. */
  hidden?: boolean;
  muted?: boolean;
  /** Timers and animations keep their speed while nobody sees the window. */
  keepRunningInBackground?: boolean;
  /** The web profile's name; without one the app's own. */
  partition?: string;
  /** Runs in every page of the window before the page's own scripts. */
  preloadScript?: string;
}

export interface ShellWindow {
  readonly id: number;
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
  setTitle(title: string): void;
  setMuted(muted: boolean): void;
  /** Clicks fall through to the window below; moves still reach the page. */
  setClickThrough(on: boolean): void;
  /** Runs in the page's own world, or in one that the page can't see into. */
  run(script: string, world?: 'page' | 'isolated'): Promise<unknown>;
  capturePng(): Promise<Buffer>;
  devtools(): Promise<DevtoolsSession>;
  on<E extends keyof WindowEvents>(event: E, listener: (...args: WindowEvents[E]) => void): () => void;
}

/** Something that the listener can still refuse. */
export interface Refusable {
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
  /** The page leads to another address. */
  navigate: [event: Refusable & { address: string }];
  /** The page asks for a window of its own; refused unless a listener allows it. */
  popUp: [event: { address: string; allow(): void }];
  console: [
    line: { level: 'debug' | 'info' | 'warning' | 'error'; text: string; source: string; line: number },
  ];
}

export interface DevtoolsSession {
  send(method: string, params?: Record<string, unknown>): Promise<unknown>;
  on(event: string, listener: (params: unknown) => void): () => void;
  close(): Promise<void>;
}

export interface Cookie {
  name: string;
  value: string;
  domain: string;
  path: string;
  expires?: number;
  secure?: boolean;
  httpOnly?: boolean;
}

export interface Partition {
  setUserAgent(userAgent: string, languages?: string): void;
  /** Through the web view's own network stack, with the partition's cookies. */
  fetch(address: string, init?: RequestInit): Promise<Response>;
  cookies(filter?: { address?: string; domain?: string; name?: string }): Promise<Cookie[]>;
  onCookieChange(listener: (cookie: Cookie, removed: boolean) => void): () => void;
  clear(): Promise<void>;
  /** Answers false for every request that must not leave. */
  filterRequests(allow: ((address: string) => boolean) | null): void;
  /** Without a rule, nothing is granted. */
  setPermissionRule(allow: (permission: string, address: string) => boolean): void;
}

export interface Secrets {
  /** Whether the system's protected storage can be used right now. */
  available(): boolean;
  seal(text: string): string;
  /** Throws when the text was sealed elsewhere or by someone else. */
  open(sealed: string): string;
}

export interface Dialogs {
  /** Answers the index of the chosen button; a dismissed box answers `cancel`. */
  ask(box: {
    kind: 'info' | 'question' | 'warning' | 'error';
    title: string;
    message: string;
    detail?: string;
    buttons: string[];
    preferred?: number;
    cancel?: number;
  }): Promise<number>;
  showError(title: string, text: string): void;
  pickFiles(options: {
    title?: string;
    folder?: boolean;
    many?: boolean;
    filters?: { name: string; extensions: string[] }[];
  }): Promise<string[]>;
}

export interface Shortcuts {
  /** False when another program holds the keys, or this shell has no global shortcuts. */
  register(keys: string, onPress: () => void): boolean;
  unregister(keys: string): void;
  unregisterAll(): void;
}

export type MenuItem =
  | { kind: 'separator' }
  | { kind: 'role'; role: string; label?: string }
  | { kind: 'action'; label: string; keys?: string; run(): void }
  | { kind: 'menu'; label: string; role?: string; items: MenuItem[] };

export interface MacOnly {
  setMenu(menu: MenuItem[]): void;
  /** The languages that the system shows this app's own menus in; null follows the system again. */
  setMenuLanguages(codes: string[] | null): void;
}

export interface UpdaterEvents {
  checking: [];
  available: [info: { version: string }];
  none: [info: { version: string }];
  progress: [info: { percent: number; bytesPerSecond: number; transferred: number; total: number }];
  downloaded: [info: { version: string }];
  error: [error: Error];
}

export interface Updater {
  setFeed(address: string): void;
  setInstallOnQuit(on: boolean): void;
  check(): Promise<void>;
  download(): Promise<void>;
  cancelDownload(): void;
  quitAndInstall(options: { silent: boolean; runAfter: boolean }): void;
  on<E extends keyof UpdaterEvents>(event: E, listener: (...args: UpdaterEvents[E]) => void): () => void;
}
