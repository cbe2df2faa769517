import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { app, globalShortcut, Notification, powerMonitor, powerSaveBlocker, session, shell } from 'electron';
import { createEvents } from '../../lib/events.ts';
import { settle } from '../hold.ts';
import { QUIT_FOR_UPDATE, type Shell, type ShellEvents } from '../types.ts';
import { APP_ID } from './appId.ts';
import { dialogs } from './dialogs.ts';
import { createMac } from './mac.ts';
import { keepOnlyKeys, setRightClickMenu } from './menu.ts';
import { createPartition } from './partition.ts';
import { createSecrets } from './secrets.ts';
import type { ElectronUpdater } from './updater.ts';
import { createElectronWindow, goOn, windows, wrapperOf } from './window.ts';

/** Windows and macOS: every call goes one to one to Electron. */
export function createElectronShell(): Shell {
  const events = createEvents<ShellEvents>('app');
  let updater: ElectronUpdater | null = null;
  listen(events.emit, async () => updater?.atEnd());
  const shownNotifications = new Set<Notification>();
  /** What holds off the computer's sleep; null while nothing does. */
  let awake: number | null = null;
  /** Asked at the first notice: macOS then wants the streamer's leave, and Windows has to know the app's name. */
  let canNotify: boolean | null = null;
  if (process.platform !== 'darwin') keepOnlyKeys();
  // The Store's package names the app by itself.
  if (process.platform === 'win32' && app.isPackaged && !process.windowsStore) app.setAppUserModelId(APP_ID);

  return {
    kind: 'electron',
    app: {
      packaged: app.isPackaged,
      storeCopy: Boolean(process.windowsStore),
      version: app.getVersion(),
      userAgentToken: `Electron/${process.versions.electron}`,
      languages() {
        const preferred = app.getPreferredSystemLanguages();
        return preferred.length ? preferred : [app.getLocale()];
      },
      versions: () => ({
        shellName: 'Electron',
        shell: process.versions.electron,
        engine: process.versions.chrome,
        runtime: process.versions.node,
      }),
    },
    paths: {
      userData: () => app.getPath('userData'),
      setUserData(folder) {
        // Electron refuses a folder that isn't there.
        mkdirSync(folder, { recursive: true });
        app.setPath('userData', folder);
      },
      appData: () => app.getPath('appData'),
      // From source, the project's own folder: the built program stands in out/desktop.
      resources: () => (app.isPackaged ? process.resourcesPath : join(import.meta.dirname, '..', '..')),
      downloads: () => app.getPath('downloads'),
    },
    secrets: createSecrets(),
    dialogs,
    shortcuts: {
      register(keys, onPress) {
        try {
          return globalShortcut.register(keys, onPress) ? 'registered' : 'taken';
        } catch {
          return 'unreadable';
        }
      },
      unregister: keys => globalShortcut.unregister(keys),
      unregisterAll: () => globalShortcut.unregisterAll(),
    },
    mac: process.platform === 'darwin' ? createMac() : null,
    setRightClickMenu,

    takeLock: async () => app.requestSingleInstanceLock(),
    registerLinkScheme(scheme, launch) {
      const taken = launch
        ? app.setAsDefaultProtocolClient(scheme, launch.executable, launch.args)
        : app.setAsDefaultProtocolClient(scheme);
      if (!taken) throw new Error('the system refused it');
      return true;
    },
    allowSoundWithoutGesture: () =>
      app.commandLine.appendSwitch('autoplay-policy', 'no-user-gesture-required'),
    whenReady: () => app.whenReady(),
    isReady: () => app.isReady(),
    quit: () => app.quit(),
    exit: code => {
      app.exit(code);
      // Electron's types don't know that nothing comes after it.
      return process.exit(code);
    },
    on: events.on,

    createWindow(options) {
      const window = createElectronWindow(options);
      window.on('closed', () => {
        const left = windows().filter(one => !one.isDestroyed());
        // That none at all is left, Electron tells itself.
        if (!window.inBackground && left.length > 0 && left.every(one => one.inBackground))
          events.emit('allWindowsClosed');
      });
      events.emit('windowCreated', window);
      return window;
    },
    windows,
    partition: name => createPartition(name ? session.fromPartition(name) : session.defaultSession),

    openExternal: address => shell.openExternal(address),
    async openPath(path) {
      const error = await shell.openPath(path);
      return error ? { ok: false, error } : { ok: true };
    },
    revealFile: path => shell.showItemInFolder(path),
    keepAwake(on) {
      if (on === (awake !== null)) return;
      if (awake !== null) powerSaveBlocker.stop(awake);
      awake = on ? powerSaveBlocker.start('prevent-app-suspension') : null;
    },
    notify({ title, body, silent = false, onClick }) {
      canNotify ??= Notification.isSupported();
      if (!canNotify) return false;
      const notification = new Notification({ title, body, silent });
      // Once collected as garbage, it no longer hears its click.
      shownNotifications.add(notification);
      notification.on('close', () => shownNotifications.delete(notification));
      // Only now is it known: macOS shows none of an app that nobody signed, Windows none while they are switched off.
      notification.on('failed', (_, error) => {
        shownNotifications.delete(notification);
        console.warn(`[notifications] this computer didn't show one: ${error}`);
      });
      if (onClick) notification.on('click', onClick);
      notification.show();
      return true;
    },
    async openUpdater() {
      if (!app.isPackaged || process.windowsStore) return null;
      updater = (await import('./updater.ts')).createUpdater();
      return updater;
    },
  };
}

function listen(emit: ReturnType<typeof createEvents<ShellEvents>>['emit'], atEnd: () => Promise<void>) {
  let ending = false;
  let settled = false;

  app.on('second-instance', (_, argv) => {
    if (!ending) emit('secondLaunch', argv);
    // Too late to wake this copy: the app starts afresh once it has ended, but never under an installer's hands.
    else if (!argv.includes(QUIT_FOR_UPDATE)) app.relaunch({ args: argv.slice(1) });
  });
  // A link carries nothing to act on. No "activate" follows it: a closed main window would stay away.
  app.on('open-url', event => {
    event.preventDefault();
    emit('reopen');
  });
  app.on('window-all-closed', () => emit('allWindowsClosed'));
  app.on('activate', () => emit('reopen'));
  app.on('child-process-gone', (_, details) => emit('childProcessGone', details));
  app.on('browser-window-focus', (_, window) => {
    const wrapper = wrapperOf(window);
    if (wrapper) emit('windowFocused', wrapper);
  });

  // Windows tells each window, macOS the power monitor, which only works once the app is ready.
  app.on('browser-window-created', (_, window) => {
    window.once('session-end', () => emit('shutdown'));
  });
  void app.whenReady().then(() => {
    powerMonitor.on('suspend', () => emit('suspend'));
    powerMonitor.on('resume', () => emit('resume'));
    powerMonitor.on('shutdown', () => emit('shutdown'));
  });

  app.on('before-quit', event => {
    if (settled) return;
    ending = true;
    emit('beforeQuit', () => {
      ending = false;
      event.preventDefault();
      goOn();
    });
  });
  app.on('will-quit', event => {
    if (settled) return;
    const held: Promise<unknown>[] = [];
    emit('willQuit', work => held.push(work));
    // Electron waits for nobody: the quit is put off and asked for again.
    event.preventDefault();
    void settle(held)
      .then(atEnd)
      .finally(() => {
        settled = true;
        app.quit();
      });
  });
}
