import { autoUpdater as squirrel } from 'electron';
import updaterModule from 'electron-updater';
import { createEvents } from '../../lib/events.ts';
import type { Updater, UpdaterEvents } from '../types.ts';
import { handOver } from './handOver.ts';

const onMac = process.platform === 'darwin';

export interface ElectronUpdater extends Updater {
  /** The last thing before the app ends. */
  atEnd(): Promise<void>;
}

/** The feed's address is part of the installed app's own configuration. */
export function createUpdater(): ElectronUpdater {
  const { autoUpdater, CancellationToken } = updaterModule;
  const events = createEvents<UpdaterEvents>('updater');
  let token = new CancellationToken();
  /** An update waits for macOS, and this close may install it. */
  const atClose = { isReady: false, isWanted: false };

  autoUpdater.autoDownload = false;
  autoUpdater.disableWebInstaller = true;
  if (onMac) {
    autoUpdater.autoInstallOnAppQuit = false;
    // The Update button has handed it over.
    squirrel.on('update-downloaded', () => {
      atClose.isReady = false;
    });
  }
  autoUpdater.on('checking-for-update', () => events.emit('checking'));
  autoUpdater.on('update-available', ({ version }) => events.emit('available', { version }));
  autoUpdater.on('update-not-available', () => events.emit('none'));
  autoUpdater.on('download-progress', ({ percent }) => events.emit('progress', { percent }));
  autoUpdater.on('update-downloaded', ({ version }) => {
    atClose.isReady = true;
    events.emit('downloaded', { version });
  });
  autoUpdater.on('error', error => events.emit('error', error));

  return {
    setLog(log) {
      autoUpdater.logger = log;
    },
    setInstallOnQuit(on) {
      atClose.isWanted = on;
      if (!onMac) autoUpdater.autoInstallOnAppQuit = on;
    },
    async atEnd() {
      if (onMac && atClose.isReady && atClose.isWanted) await handOver(squirrel);
    },
    async check() {
      await autoUpdater.checkForUpdates();
    },
    async download() {
      token = new CancellationToken();
      await autoUpdater.downloadUpdate(token);
    },
    cancelDownload: () => token.cancel(),
    quitAndInstall: () => autoUpdater.quitAndInstall(true, true),
    on: events.on,
  };
}
