import { randomBytes } from 'node:crypto';
import { basename, join, resolve } from 'node:path';
import { installMenu } from './app/appMenu.ts';
import { signedWithDeveloperId } from './app/developerId.ts';
import { installGuards } from './app/guards.ts';
import { createI18n } from './app/i18n.ts';
import { createLinks } from './app/links.ts';
import { watchMemory } from './app/memoryRecord.ts';
import { keepLinksInside } from './app/noBrowser.ts';
import { quitInOrder } from './app/quit.ts';
import { rightClickMenu } from './app/rightClickMenu.ts';
import { createRunMarker } from './app/runMarker.ts';
import { createStartLog, type StartLog } from './app/startLog.ts';
import { trustWhomThisPcTrusts } from './app/systemTrust.ts';
import { moveFormerFolder } from './app/userDataFolder.ts';
import { createWindowPlaces } from './app/windowPlaces.ts';
import { createWindows } from './app/windows.ts';
import { type BuildInfo, createBuildInfo, SANDBOX_DIR_NAME } from './buildInfo.ts';
import { createSendaroService } from './connectors/sendaroService.ts';
import { createServiceAddresses } from './connectors/serviceAddresses.ts';
import { removeLeftovers } from './lib/files.ts';
import { guard } from './lib/guard.ts';
import { untilFree } from './lib/heldFiles.ts';
import { createKeeper } from './lib/keeper.ts';
import { createCrashLogger } from './logs/crashLogger.ts';
import { createCrashToOwner, mainProcessCrash } from './logs/crashToOwner.ts';
import type { Server } from './server/index.ts';
import { QUIT_FOR_UPDATE, type Shell } from './shell/index.ts';
import { createStore, sealedTexts } from './store/index.ts';
import type { Switches } from './switches.ts';

const LINK_SCHEME = 'sendaro';
/** Tells the installer that it has ended a copy, which it then opens again. */
const WAS_RUNNING = 3;
/** The pages lie beside the main process's own modules. */
const distDir = join(import.meta.dirname, '..', 'dist');

/**
 * Settles what comes before the shell is ready, in an order that matters: the lock belongs to the user data
 * folder. Answers the start-up itself, or null when another copy runs already and was told.
 */
export async function prepare(shell: Shell, switches: Switches): Promise<(() => Promise<void>) | null> {
  const startLog = createStartLog();
  const build = createBuildInfo(shell.app, switches);
  startLog.did('loading');

  if (build.isSandbox()) {
    shell.paths.setUserData(join(shell.paths.appData(), SANDBOX_DIR_NAME));
    console.log(`[sandbox] separate instance: userData=${shell.paths.userData()} port=${build.PORT}`);
  } else {
    moveFormerFolder(shell.paths);
  }
  if (switches.noBrowser) keepLinksInside(shell);
  // The sandbox copy must not take the links from the installed one; the Store's package declares them itself.
  if (!build.isSandbox() && !shell.app.storeCopy) registerLinks(shell);

  const gotLock = await shell.takeLock();
  const quitForUpdate = process.argv.includes(QUIT_FOR_UPDATE);
  if (gotLock && quitForUpdate) return shell.exit(0);
  if (!gotLock) {
    if (quitForUpdate) return shell.exit(WAS_RUNNING);
    shell.quit();
    return null;
  }
  // Overlay windows let every click through: without this their chimes would never sound.
  shell.allowSoundWithoutGesture();
  startLog.did('lock');

  const app = createApp({ shell, switches, build, startLog });
  shell.on('secondLaunch', argv => {
    if (argv.includes(QUIT_FOR_UPDATE)) {
      // The installer then asks the streamer by itself.
      if (app.isLive()) return console.log('[app] live: an installer wants to update Sendaro');
      console.log('[app] quitting: the installer is updating Sendaro');
      return shell.quit();
    }
    // Before that, the start-up makes the window itself.
    if (app.isStarted()) app.showMain();
  });
  return app.start;
}

function registerLinks(shell: Shell) {
  const [executable, script] = process.argv;
  const fromSource = !shell.app.packaged && executable && script;
  try {
    shell.registerLinkScheme(
      LINK_SCHEME,
      fromSource ? { executable: process.execPath, args: [resolve(script)] } : undefined,
    );
  } catch (error) {
    console.warn('[deeplink] protocol registration failed:', (error as Error).message);
  }
}

interface Parts {
  shell: Shell;
  switches: Switches;
  build: BuildInfo;
  startLog: StartLog;
}

/** The copy that holds the lock. Nothing here touches the disk before `start`. */
function createApp({ shell, switches, build, startLog }: Parts) {
  const crashLogger = createCrashLogger({ shell });
  const runMarker = createRunMarker();
  const keeper = createKeeper({ folder: shell.paths.userData, isAfterOlder: runMarker.isAfterOlder });
  process.on('exit', keeper.saveAtOnce);
  const store = createStore({ keeper, shell, build, recordSync: crashLogger.recordSync });
  const i18n = createI18n({ shell, settings: () => store.settings });
  const links = createLinks({ shell, port: build.PORT });
  const windowKey = randomBytes(32).toString('base64url');
  const places = createWindowPlaces(keeper);
  const windows = createWindows({ shell, port: build.PORT, links, windowKey, places });
  const services = createServiceAddresses({
    packaged: build.isPackaged(),
    overrides: switches.serviceAddresses,
    tipSockets: switches.tipSockets,
  });
  const service = createSendaroService({ addresses: services, account: () => store.relay.cloud });
  /** The main process and the pages have one each: a page that breaks at every draw must not use up both. */
  const crashSender = () =>
    createCrashToOwner({
      service,
      version: build.version(),
      // Before the settings are read, nobody knows whether the streamer allows it.
      enabled: () =>
        !build.isSandbox() && !switches.underTest && isRead && store.settings.shareUsageReports !== false,
    });
  let isRead = false;
  let server: Server | null = null;
  let started = false;

  function openLogs() {
    crashLogger.init();
    crashLogger.installProcessHandlers();
    crashLogger.installConsoleMirror();
    const { shellName, shell: version } = shell.app.versions();
    runMarker.start({ dir: crashLogger.dir(), info: build.appInfo(), shell: `${shellName} ${version}` });
    const tellOwner = crashSender();
    crashLogger.onCrash(crash => {
      const own = mainProcessCrash(crash);
      if (own) tellOwner(own);
    });
    shell.on('suspend', () => console.log('[power] PC going to sleep'));
    shell.on('resume', () => console.log('[power] PC woke up'));
  }

  /** macOS shows its own menu items in a language of its own, from the next start. */
  function openMenu() {
    if (!shell.mac) return;
    const { language } = store.settings;
    try {
      shell.mac.setMenuLanguages(language && language !== 'auto' ? [i18n.appLanguage()] : null);
    } catch (error) {
      console.warn('[i18n] mac menu language:', (error as Error).message);
    }
    try {
      installMenu({
        mac: shell.mac,
        openPage: windows.openPageAt,
        devTools: !build.isPackaged(),
        store,
        language: i18n.lang,
      });
    } catch (error) {
      console.warn('[menu] mac menu:', (error as Error).message);
    }
  }

  async function start() {
    startLog.did('shell');
    openLogs();
    startLog.did('logs');
    installGuards({ shell, links, crashLogger });
    const stopMemory = watchMemory(
      record => crashLogger.record('perf', record),
      () => shell.windows().length,
    );
    const quit = quitInOrder({
      shell,
      switches,
      windows,
      keeper,
      store,
      crashLogger,
      runMarker,
      t: i18n.t,
      server: () => server,
      stopMemory,
    });
    const served = Promise.withResolvers<void>();
    if (!switches.noWindow) {
      const window = windows.showMain(served.promise);
      const drawn = window.on('loaded', () => {
        drawn();
        startLog.firstWindow();
      });
      await window.underWay;
    }
    startLog.did('window');

    // Most of the app's code is read while the window comes up, and macOS may ask for the keychain's password.
    const [{ createServer }] = await Promise.all([
      import('./server/index.ts'),
      trustWhomThisPcTrusts(),
      untilFree(shell.paths.userData(), tellOfHeldFile).then(unlockSecrets),
    ]);
    if (quit.hasBegun()) return;
    startLog.did('server code');
    removeLeftovers(shell.paths.userData());
    store.init();
    isRead = true;
    startLog.did('settings');
    shell.setRightClickMenu?.(click => rightClickMenu(click, i18n.t));
    openMenu();
    server = createServer({
      distDir,
      windows: windows.controls,
      windowKey,
      shell,
      switches,
      build,
      services,
      service,
      keeper,
      store,
      i18n: {
        t: i18n.t,
        tp: i18n.tp,
        formatNumber: i18n.formatNumber,
        lang: i18n.lang,
        overlayLang: i18n.overlayLanguage,
      },
      crashLogger,
      crashToOwner: crashSender(),
    });
    server.start();
    served.resolve();
    started = true;
    startLog.did('server');
    startLog.done();
    // Also beside an open overlay window, or the Dock icon would never bring the app back.
    shell.on('reopen', () => windows.showMain());
    await attachUpdater(server.updates);
  }

  function tellOfHeldFile(path: string) {
    console.warn('[store] another program holds', path);
    const title = i18n.t('Sendaro waits for another program');
    const message = i18n.t(
      'Another program holds {file}, such as a virus scanner or a backup. Sendaro opens as soon as it lets go.',
      { file: basename(path) },
    );
    void shell.dialogs.ask({ kind: 'info', title, message, buttons: [i18n.t('OK')] });
  }

  async function unlockSecrets() {
    const files = ['config.json', 'bug-reports.json'].map(name => join(shell.paths.userData(), name));
    await guard('store', 'asking for the protected storage', () =>
      shell.secrets.unlock?.(sealedTexts(files)),
    );
  }

  async function attachUpdater(updates: Server['updates']) {
    if (build.isSandbox()) return;
    try {
      const updater = await shell.openUpdater();
      if (updater)
        updates.attach(updater, { manual: Boolean(shell.mac) && !(await signedWithDeveloperId()) });
    } catch (error) {
      console.warn('[updater] init failed:', (error as Error).message);
    }
  }

  return {
    start,
    isStarted: () => started,
    isLive: () => server?.updates.isLive() === true,
    showMain: windows.showMain,
  };
}
