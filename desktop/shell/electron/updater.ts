import updaterModule from 'electron-updater';
import { createEvents } from '../../lib/events.ts';
import type { Updater, UpdaterEvents } from '../types.ts';

/** The feed's address is part of the installed app's own configuration. */
export function createUpdater(): Updater {
  const { autoUpdater, CancellationToken } = updaterModule;
  const events = createEvents<UpdaterEvents>('updater');
  let token = new CancellationToken();

  autoUpdater.autoDownload = false;
  autoUpdater.disableWebInstaller = true;
  autoUpdater.on('checking-for-update', () => events.emit('checking'));
  autoUpdater.on('update-available', ({ version }) => events.emit('available', { version }));
  autoUpdater.on('update-not-available', () => events.emit('none'));
  autoUpdater.on('download-progress', ({ percent }) => events.emit('progress', { percent }));
  autoUpdater.on('update-downloaded', ({ version }) => events.emit('downloaded', { version }));
  autoUpdater.on('error', error => events.emit('error', error));

  return {
    setLog(log) {
      autoUpdater.logger = log;
    },
    setInstallOnQuit(on) {
      autoUpdater.autoInstallOnAppQuit = on;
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
