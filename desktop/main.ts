import { join } from 'node:path';
import { getLanguage, t } from '../src/i18n/node.ts';
import { createBuildInfo } from './buildInfo.ts';
import { createSendaroService } from './connectors/sendaroService.ts';
import { createServiceAddresses } from './connectors/serviceAddresses.ts';
import { createCrashLogger } from './logs/crashLogger.ts';
import { createCrashToOwner } from './logs/crashToOwner.ts';
import { createServer } from './server/index.ts';
import type { Shell } from './shell/index.ts';
import { createStore } from './store/index.ts';
import { readSwitches } from './switches.ts';

/** The pages lie beside the main process's own modules. */
const distDir = join(import.meta.dirname, '..', 'dist');

export async function startApp(shell: Shell) {
  const switches = readSwitches();
  const build = createBuildInfo(shell.app, switches);
  if (!(await shell.takeLock())) return shell.quit();

  const crashLogger = createCrashLogger({ shell });
  crashLogger.init();
  const store = createStore({ shell, build, recordSync: crashLogger.recordSync });
  store.init();
  const services = createServiceAddresses({
    packaged: shell.app.packaged,
    overrides: switches.serviceAddresses,
  });
  const service = createSendaroService({ addresses: services, account: () => store.relay.cloud });

  const crashToOwner = createCrashToOwner({
    service,
    version: build.version(),
    enabled: () => !build.isSandbox() && !switches.underTest,
  });

  const server = createServer({
    distDir,
    windows: {},
    shell,
    build,
    services,
    service,
    store,
    i18n: { t, lang: getLanguage, overlayLang: getLanguage },
    crashLogger,
    crashToOwner,
  });
  shell.on('willQuit', hold => hold(server.stop()));
  shell.on('allWindowsClosed', () => shell.quit());
  server.start();
  const window = shell.createWindow({ width: 1400, height: 880 });
  // The window's own watch tells why.
  await window.load(`http://127.0.0.1:${build.PORT}/`).catch(() => {});
}
