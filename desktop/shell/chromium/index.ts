import { join } from 'node:path';
import { version } from '../../../package.json';
import type { Shell, ShellWindow, WindowOptions } from '../index.ts';
import { type Browser, createBrowser } from './browser.ts';
import { createLifeCycle } from './lifeCycle.ts';
import { createLock } from './lock.ts';
import { createSecrets } from './secrets.ts';
import { hasDisplay, openAddress, openPath, revealFile, systemFolders, systemLanguages } from './system.ts';
import { createChromiumWindow } from './window.ts';

/** Plain Node, with windows shown by an installed Chromium: app windows with a display, unseen ones without. */
export function createChromiumShell({ headless }: { headless: boolean }): Shell {
  const folders = systemFolders();
  const secrets = createSecrets(join(folders.keys, 'secrets.key'));
  const unseen = headless || !hasDisplay();
  const userAgentToken = `Electron/${version}`;
  const windows = new Set<ShellWindow>();
  const browsers = new Map<string, Browser>();
  let userData = join(folders.appData, 'Sendaro');
  let lastId = 0;

  const lifeCycle = createLifeCycle({
    closeWindows() {
      for (const window of windows) window.close();
      return windows.size === 0;
    },
    async release() {
      await Promise.all([...browsers.values()].map(browser => browser.stop()));
      lock.release();
    },
    onEnding: () => lock.beginEnd(),
  });
  const lock = createLock({ secrets, onHandOver: argv => lifeCycle.emit('secondLaunch', argv) });

  /** An empty name is the app's own profile; the others show outside pages, which learn nothing of the app. */
  function browserOf(partition = '') {
    let browser = browsers.get(partition);
    if (!browser) {
      const folder = join(userData, 'browser', encodeURIComponent(partition || 'app'));
      browser = createBrowser({
        folder,
        headless: unseen,
        muted: partition !== '',
        userAgentToken: partition ? null : userAgentToken,
      });
      browsers.set(partition, browser);
    }
    return browser;
  }

  function createWindow(options: WindowOptions) {
    const window = createChromiumWindow({
      id: ++lastId,
      options,
      browser: browserOf(options.partition),
      onClosed() {
        windows.delete(window);
        if (windows.size === 0 && !lifeCycle.isQuitting()) lifeCycle.emit('allWindowsClosed');
      },
    });
    windows.add(window);
    lifeCycle.emit('windowCreated', window);
    return window;
  }

  return {
    kind: 'chromium',
    app: {
      packaged: false,
      storeCopy: false,
      version,
      userAgentToken,
      languages: systemLanguages,
      versions: () => ({
        shellName: 'Node',
        shell: process.versions.node,
        engine: '',
        runtime: process.versions.node,
      }),
    },
    paths: {
      userData: () => userData,
      setUserData(folder) {
        userData = folder;
      },
      appData: () => folders.appData,
      resources: () => join(import.meta.dirname, '..', '..'),
      downloads: () => folders.downloads,
    },
    secrets,
    dialogs: {
      async ask() {
        throw new Error('not built yet');
      },
      showError: (title, text) => console.error(`${title}\n${text}`),
      pickFiles: async () => null,
    },
    shortcuts: { register: () => false, unregister() {}, unregisterAll() {} },
    mac: null,
    updater: null,
    takeLock: () => lock.take(userData, process.argv),
    registerLinkScheme: () => false,
    allowSoundWithoutGesture() {},
    whenReady: () => Promise.resolve(),
    isReady: () => true,
    quit: lifeCycle.quit,
    exit: code => process.exit(code),
    on: lifeCycle.on,
    createWindow,
    windows: () => [...windows],
    partition() {
      throw new Error('not built yet');
    },
    openExternal: openAddress,
    openPath,
    revealFile,
    notify: () => false,
  };
}
