import { join } from 'node:path';
import { createBuildInfo } from './buildInfo.ts';
import { createServiceAddresses } from './connectors/serviceAddresses.ts';
import { createServer } from './server/index.ts';
import type { Shell } from './shell/index.ts';
import { readSwitches } from './switches.ts';

/** The pages lie beside the main process's own modules. */
const distDir = join(import.meta.dirname, '..', 'dist');

export async function startApp(shell: Shell) {
  const switches = readSwitches();
  const build = createBuildInfo(shell.app, switches);
  if (!(await shell.takeLock())) return shell.quit();

  const server = createServer({
    distDir,
    windows: {},
    shell,
    build,
    services: createServiceAddresses({
      packaged: shell.app.packaged,
      overrides: switches.serviceAddresses,
    }),
    store: { settings: {} },
    i18n: { t: text => text, lang: () => 'en' },
    crashLogger: { noteFail: () => false, dir: () => null },
  });
  shell.on('willQuit', hold => hold(server.stop()));
  shell.on('allWindowsClosed', () => shell.quit());
  server.start();
  const window = shell.createWindow({ width: 1400, height: 880 });
  // The window's own watch tells why.
  await window.load(`http://127.0.0.1:${build.PORT}/`).catch(() => {});
}
