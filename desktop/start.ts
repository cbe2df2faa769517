/**
 * The first file that the desktop shell runs. It loads the app inside a guard, so that a broken version ends in
 * plain words with a way to the newest one.
 */
import { SITE_HOST } from '#shared/site.ts';
import { createFailedStart } from './app/failedStart.ts';
import { installIdAt } from './logs/installId.ts';
import { openShell } from './shell/index.ts';
import { readSwitches } from './switches.ts';

// The terminal or program that started the app may be gone: every line printed from then on would be a crash, and be
// printed as one.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

const switches = readSwitches();
const shell = await openShell({ headless: switches.underTest });
const fail = createFailedStart({
  shell,
  switches,
  installId: () => installIdAt(shell.paths.userData()),
  site: `https://${SITE_HOST}`,
  async loadTranslator() {
    const { createI18n } = await import('./app/i18n.ts');
    return createI18n({ shell, settings: () => null }).t;
  },
});

try {
  const { prepare } = await import('./main.ts');
  const start = await prepare(shell, switches);
  // Not awaited: Electron is ready only once this file has been read.
  if (start) void shell.whenReady().then(start).catch(fail);
} catch (error) {
  void fail(error);
}
