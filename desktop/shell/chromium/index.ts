/*
 * Assembles the Shell that the app talks to from browsers, windows, dialogs, secrets, the lock and
 * the life cycle. Each partition name has its own profile, a browser with its partition, made on
 * first use and kept until the end. Windows enter a shared set when created and leave it when they
 * close, and the life cycle reads that set to decide whether quitting may go on. The user data
 * folder must be set before the lock is taken or a profile is made, since both use the folder of
 * that moment.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { version } from '../../../package.json';
import type { Shell, ShellWindow, WindowOptions } from '../types.ts';
import { type Browser, createBrowser } from './browser.ts';
import { createDialogs } from './dialogs.ts';
import { createLifeCycle } from './lifeCycle.ts';
import { createLock } from './lock.ts';
import { type ChromiumPartition, createPartition } from './partition.ts';
import { createSecrets } from './secrets.ts';
import { hasDisplay, openAddress, openPath, revealFile, systemFolders, systemLanguages } from './system.ts';
import { createChromiumWindow } from './window.ts';

interface Profile {
  browser: Browser;
  partition: ChromiumPartition;
}

/** Plain Node, with windows shown by an installed Chromium: app windows with a display, unseen ones without. */
export function createChromiumShell(options: { headless: boolean }): Shell {
  const folders = systemFolders();
  const headless = options.headless || !hasDisplay();
  if (!hasDisplay() && !options.headless)
    console.log("There is no display: the app runs unseen. Open its server's address in a browser instead.");
  const userAgentToken = `Electron/${version}`;
  const windows = new Set<ShellWindow>();
  // What closed windows still have to finish. Quitting waits for these before the browsers are
  // stopped.
  const closing = new Set<Promise<unknown>>();
  // Lets a request filter find the window behind a page. The weak keys don't hold on to pages that
  // are gone.
  const pages = new WeakMap<Page, ShellWindow>();
  const profiles = new Map<string, Profile>();
  let userData = join(folders.appData, 'Sendaro');
  let engine = '';
  let lastId = 0;

  const secrets = createSecrets(join(folders.keys, 'secrets.key'));
  // The profile is looked up when a box is shown, not here: doing it now would fix the folder
  // before setUserData could change it.
  const dialogs = createDialogs(() => profileOf().browser, headless);
  // The lock and the life cycle need each other. Each reaches the other only inside a callback, so
  // lifeCycle has its value by the time a second launch is handed over.
  const lock = createLock({ secrets, onHandOver: argv => lifeCycle.emit('secondLaunch', argv) });
  const lifeCycle = createLifeCycle({
    onEnding: () => lock.beginEnd(),
    // The set is read straight after the calls, so a window that hasn't reported itself closed by
    // then counts as refusing.
    closeWindows() {
      for (const window of windows) window.close();
      return windows.size === 0;
    },
    windowsGone: () => Promise.all(closing),
    allRead: dialogs.allRead,
    // The browsers stop before the lock goes back, since a launch waiting for the lock would open
    // the same profile folders.
    async release() {
      await Promise.all([...profiles.values()].map(({ browser }) => browser.stop()));
      lock.release();
    },
  });

  // The unnamed profile is the app's own and stands in "app". Other names are encoded to stay a
  // single folder: "a/b" becomes "a%2Fb".
  function profileOf(name = '') {
    let profile = profiles.get(name);
    if (!profile) {
      const browser = createBrowser({
        folder: join(userData, 'Chromium', encodeURIComponent(name || 'app')),
        headless,
        // Only readers of outside pages have a profile of their own, and none of them may be heard.
        muted: name !== '',
        userAgentToken,
        // Stays empty until a browser has started, then names the version of the one started last.
        onStart: version => {
          engine = version;
        },
      });
      profile = { browser, partition: createPartition(browser, page => pages.get(page) ?? null) };
      profiles.set(name, profile);
    }
    return profile;
  }

  function createWindow(options: WindowOptions) {
    const window = createChromiumWindow({
      ...profileOf(options.partition),
      id: ++lastId,
      options,
      headless,
      isQuitting: lifeCycle.isQuitting,
      // This callback and the next name the constant that is just being assigned, so they can only
      // run after createChromiumWindow has returned.
      onPage: page => pages.set(page, window),
      onClosed(gone) {
        windows.delete(window);
        closing.add(gone);
        void gone.then(() => closing.delete(gone));
        // The window's own listeners hear first.
        queueMicrotask(() => {
          // Background windows don't keep the app open: when the last ordinary one closes beside a
          // background one, allWindowsClosed is still told. A closing background window never
          // causes it, nor does a window closed by quitting.
          const left = [...windows].some(one => !one.inBackground);
          if (!window.inBackground && !left && !lifeCycle.isQuitting()) lifeCycle.emit('allWindowsClosed');
        });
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
      versions() {
        const { node } = process.versions;
        return { shellName: 'Node', shell: node, engine, runtime: node };
      },
    },
    paths: {
      userData: () => userData,
      setUserData(folder) {
        userData = folder;
      },
      appData: () => folders.appData,
      // The project's own folder: the built program stands in out/desktop.
      resources: () => join(import.meta.dirname, '..', '..'),
      downloads: () => folders.downloads,
    },
    secrets,
    dialogs,
    shortcuts: null,
    mac: null,
    setRightClickMenu: null,

    takeLock: () => lock.takeLock(userData, process.argv),
    registerLinkScheme: () => false,
    // Every Chromium is started that way.
    allowSoundWithoutGesture() {},
    // Nothing has to start up first, as each browser is started on demand.
    whenReady: () => Promise.resolve(),
    isReady: () => true,
    quit: lifeCycle.quit,
    exit: code => process.exit(code),
    on: lifeCycle.on,

    createWindow,
    // A copy, so closing windows while going through the list doesn't disturb the loop.
    windows: () => [...windows],
    partition: name => profileOf(name).partition,

    openExternal: openAddress,
    openPath,
    revealFile,
    keepAwake() {},
    notify: () => false,
    openUpdater: async () => null,
  };
}
