import { createEvents } from '../desktop/lib/events.ts';
import type { Shell, ShellWindow, WindowEvents, WindowOptions } from '../desktop/shell/index.ts';

/** A window that only remembers what it was told. */
export function fakeWindow(options: Partial<WindowOptions> = {}) {
  const events = createEvents<WindowEvents>('window');
  const told: string[] = [];
  const now = { address: '', loading: false, destroyed: false, visible: true, minimized: false };
  const note =
    (what: string) =>
    (...args: unknown[]) =>
      void told.push([what, ...args].join(' '));

  const window = {
    on: events.on,
    inBackground: options.inBackground ?? false,
    async load(address: string) {
      now.address = address;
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
    focus: note('focus'),
    restore: note('restore'),
    resize: note('resize'),
    setClickThrough: note('clickThrough'),
    setPopUpRule: (tell: (address: string) => void) => {
      window.popUp = tell;
    },
    async run(script: string) {
      told.push(script);
    },
    close() {
      now.destroyed = true;
      events.emit('closed');
    },
    popUp: (_: string) => {},
  };
  return { ...(window as unknown as ShellWindow), options, told, now, emit: events.emit, asks: window };
}
export type FakeWindow = ReturnType<typeof fakeWindow>;

export function fakeShell(replaced: object = {}) {
  const made: FakeWindow[] = [];
  const shell = {
    createWindow(options: WindowOptions) {
      const window = fakeWindow(options);
      made.push(window);
      return window;
    },
    ...replaced,
  };
  return { shell: shell as unknown as Shell, made };
}
