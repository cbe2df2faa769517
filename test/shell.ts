/*
 * Stands in for the desktop shell without opening a window: windows, cookies and request rules are
 * plain objects that a test reads and drives. Code under test gets the shell, window or partition.
 * The test holds the other end, where now is the state to set, told lists the calls in order, and
 * emit, asks or set play the part of the page or site.
 */
import { createEvents } from '../desktop/lib/events.ts';
import type {
  Cookie,
  Partition,
  Shell,
  ShellWindow,
  WebRequest,
  WindowEvents,
  WindowOptions,
} from '../desktop/shell/index.ts';

/** A window that only remembers what it was told. */
export function fakeWindow(options: Partial<WindowOptions> = {}) {
  const events = createEvents<WindowEvents>('window');
  const told: string[] = [];
  const now = {
    address: '',
    loading: false,
    destroyed: false,
    visible: true,
    minimized: false,
    place: { x: 0, y: 0 },
  };
  // Turns a call into a line of text: resize(640, 480) is noted as 'resize 640 480'.
  const note =
    (what: string) =>
    (...args: unknown[]) =>
      void told.push([what, ...args].join(' '));

  const window = {
    on: events.on,
    inBackground: options.inBackground ?? false,
    async load(address: string) {
      now.address = address;
      // Loading never ends by itself. A test sets now.loading back and emits the events it wants.
      now.loading = true;
      told.push(`load ${address}`);
    },
    address: () => now.address,
    title: () => options.title ?? '',
    isLoading: () => now.loading,
    isDestroyed: () => now.destroyed,
    isVisible: () => now.visible,
    isMinimized: () => now.minimized,
    show: note('show'),
    hide: note('hide'),
    focus: note('focus'),
    restore: note('restore'),
    resize: note('resize'),
    place: () => now.place,
    setClickThrough: note('clickThrough'),
    setPopUpRule: (tell: (address: string) => void) => {
      window.popUp = tell;
    },
    // The answer is looked up at each call, so a test can replace it at any time.
    async run(script: string) {
      told.push(script);
      return window.answer(script);
    },
    close() {
      // Read right after the event is emitted, so a listener has to refuse before it returns.
      let refused = false;
      events.emit('close', {
        refuse() {
          refused = true;
        },
      });
      if (!refused) window.destroy();
    },
    destroy() {
      // A second call does nothing, which keeps 'closed' to a single event.
      if (now.destroyed) return;
      now.destroyed = true;
      events.emit('closed');
    },
    popUp: (_: string) => {},
    devtools: async () => ({
      send: async (method: string) => window.command(method),
      onMessage(listener: typeof window.message) {
        // There is room for one listener. A test speaks as the page's tools by calling
        // asks.message.
        window.message = listener;
        return () => {};
      },
      onDetached: () => () => {},
      close() {},
    }),
    /** What the page's tools tell, and what they answer. */
    message: (_method: string, _params: Record<string, unknown>, _target: string) => {},
    command: (_method: string): unknown => ({}),
    /** What the page says to a script. */
    answer: (_script: string): unknown => undefined,
  };
  // The spread makes a copy. Replace answer or command on asks, since run and devtools look there
  // and not at the copy.
  return { ...(window as unknown as ShellWindow), options, told, now, emit: events.emit, asks: window };
}
export type FakeWindow = ReturnType<typeof fakeWindow>;

/** A web profile whose cookies a test sets as a site would. */
export function fakePartition() {
  const listeners = new Set<(cookie: Cookie, removed: boolean) => void>();
  const now = { cookies: [] as Cookie[], failsToClear: false };
  let allow: ((request: WebRequest) => boolean) | null = null;

  function change(cookie: Cookie, removed: boolean) {
    // A cookie replaces any other of the same name, whatever its domain.
    now.cookies = now.cookies.filter(({ name }) => name !== cookie.name);
    if (!removed) now.cookies.push(cookie);
    for (const listener of listeners) listener(cookie, removed);
  }
  const clear = async () => {
    if (now.failsToClear) throw new Error('the disk is full');
    // Each change puts a new array into now.cookies, so this loop goes on over the old one
    // undisturbed, and listeners hear of every cookie removed.
    for (const cookie of now.cookies) change(cookie, true);
  };

  const partition = {
    setIdentity() {},
    setPermissionRule() {},
    filterRequests(rule: typeof allow) {
      allow = rule;
    },
    cookies: async ({ name }: { name?: string } = {}) =>
      now.cookies.filter(cookie => !name || cookie.name === name),
    onCookieChange(listener: (cookie: Cookie, removed: boolean) => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    clear,
    clearCookies: clear,
  };
  return {
    partition: partition as unknown as Partition,
    now,
    set: (name: string, value: string, domain: string) => change({ name, value, domain, path: '/' }, false),
    remove: (name: string, domain: string) => change({ name, value: '', domain, path: '/' }, true),
    // Until a rule is set, every request passes.
    lets: (request: Partial<WebRequest>) =>
      allow?.({ address: '', type: 'document', window: null, ...request }) ?? true,
  };
}

export function fakeShell(replaced: object = {}) {
  const made: FakeWindow[] = [];
  const shell = {
    // Windows are listed in the order they were made. A createWindow in replaced takes the place
    // of this one, and made then stays empty.
    createWindow(options: WindowOptions) {
      const window = fakeWindow(options);
      made.push(window);
      return window;
    },
    ...replaced,
  };
  return { shell: shell as unknown as Shell, made };
}
