import type { Translate } from '#shared/platforms/capabilities.ts';
import type { Keeper } from '../lib/keeper.ts';
import type { CrashLogger } from '../logs/crashLogger.ts';
import type { Shell } from '../shell/index.ts';
import type { Store } from '../store/index.ts';
import type { Switches } from '../switches.ts';
import { createQuitQuestion } from './quitQuestion.ts';
import type { createRunMarker } from './runMarker.ts';
import type { Updates } from './updates/index.ts';
import type { createWindows } from './windows.ts';

interface Deps {
  shell: Shell;
  switches: Pick<Switches, 'noWindow'>;
  windows: Pick<ReturnType<typeof createWindows>, 'showMain'>;
  keeper: Pick<Keeper, 'unsaved' | 'saveAtOnce' | 'flush'>;
  store: Pick<Store, 'flushNow'>;
  crashLogger: Pick<CrashLogger, 'end'>;
  runMarker: Pick<ReturnType<typeof createRunMarker>, 'quitCleanly'>;
  t: Translate;
  /** Null until the settings are read. */
  server(): {
    updates: Pick<Updates, 'beforeClose' | 'endsStream'>;
    stop(options?: { atOnce: boolean }): Promise<void>;
    close(): Promise<void>;
  } | null;
  stopMemory(): void;
}

/** Whether an update installs is decided first: it depends on the stream, which the server's stop ends. */
export function quitInOrder(deps: Deps) {
  const { shell, switches, windows, keeper, store, crashLogger, runMarker, t, server, stopMemory } = deps;
  let quitting = false;
  let stopped: Promise<void> | undefined;
  let shuttingDown = false;
  const question = createQuitQuestion({
    keeper,
    // The system asked already, and no answer would keep the stream.
    endsStream: () => !shuttingDown && server()?.updates.endsStream() === true,
    shell,
    t,
  });

  function close() {
    server()?.updates.beforeClose();
    stopped ??= server()?.stop();
  }

  shell.on('shutdown', () => {
    // Every window tells of it.
    if (shuttingDown) return;
    shuttingDown = true;
    console.log('[power] Windows is shutting down');
    // An installer that is cut off halfway would break the app.
    server()?.updates.beforeClose({ shutdown: true });
    // macOS still lets the app quit, or stay when another one objects. Windows ends it without another word.
    if (shell.mac) return;
    // Also when a quit has begun: what would end last has no time to wait for its turn.
    stopped = server()?.stop({ atOnce: true });
    store.flushNow();
    keeper.saveAtOnce();
    runMarker.quitCleanly();
  });
  shell.on('allWindowsClosed', () => {
    // On macOS the overlays in OBS stay served until the app itself quits, and so do they without a main window.
    if (shell.mac || switches.noWindow) return;
    if (question.holdsBack(shell.quit, () => void windows.showMain())) return;
    close();
    shell.quit();
  });
  // A key, another program or the Dock may still ask for one: the app would stay for it, with all else stopped.
  shell.on('windowCreated', window => {
    if (quitting) setImmediate(() => window.isDestroyed() || window.destroy());
  });
  shell.on('beforeQuit', refuse => {
    if (refuse && question.holdsBack(shell.quit)) return refuse();
    quitting = true;
    stopMemory();
    close();
  });
  shell.on('willQuit', hold => {
    const end = async () => {
      await Promise.all([stopped, server()?.close()]);
      store.flushNow();
      await keeper.flush();
      keeper.saveAtOnce();
      runMarker.quitCleanly();
      await crashLogger.end();
    };
    hold(end());
  });

  return { hasBegun: () => quitting };
}
