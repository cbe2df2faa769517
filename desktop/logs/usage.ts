import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { SendaroService } from '../connectors/sendaroService.ts';
import { writeWholeSync } from '../lib/files.ts';
import type { Shell } from '../shell/index.ts';
import type { Store } from '../store/index.ts';
import type { CrashLogger } from './crashLogger.ts';
import { installIdAt } from './installId.ts';
import { type AccountLink, createUsageReports } from './usageReports.ts';
import { createSettingsReporter } from './usageSettings.ts';

const QUIT_PATIENCE_MS = 1500;

interface Deps {
  shell: Pick<Shell, 'app' | 'paths'>;
  store: Pick<Store, 'settings' | 'onSettingsSaved'>;
  crashLogger: Pick<CrashLogger, 'onCrash' | 'noteFail'>;
  service: SendaroService;
  account: AccountLink;
  /** False in a copy whose use would only blur the picture, whatever the streamer chose. */
  mayReport: boolean;
}

/** The version that ran here last, once it was another one. */
function versionBefore(folder: string, version: string) {
  const path = join(folder, 'last-version');
  let last = '';
  try {
    last = readFileSync(path, 'utf8').trim();
  } catch {}
  if (last === version) return '';
  writeWholeSync(path, version);
  return last;
}

/** The usage reports with all that feeds them: crashes, saved settings, and an update of the app. */
export function startUsage({ shell, store, crashLogger, service, account, mayReport }: Deps) {
  const folder = shell.paths.userData();
  const { version } = shell.app;
  const enabled = () => mayReport && store.settings.shareUsageReports !== false;
  const reports = createUsageReports({
    account,
    service,
    app: shell.app,
    installId: installIdAt(folder),
    enabled,
    noteFail: crashLogger.noteFail,
  });

  const settings = createSettingsReporter({ send: reports.setting });
  store.onSettingsSaved((before, after) => {
    if (enabled()) settings.saved(before, after);
  });
  const stopCrashes = crashLogger.onCrash(reports.error);

  try {
    const before = versionBefore(folder, version);
    if (before) reports.feature('App updated', `v${before} to v${version}`);
  } catch (error) {
    crashLogger.noteFail('usage.last-version', error);
  }

  return {
    ...reports,
    /** Sends what waits, but a slow service never holds up the quit. */
    async stop() {
      store.onSettingsSaved(null);
      stopCrashes();
      settings.flush();
      reports.stop();
      await Promise.race([reports.flush(), wait(QUIT_PATIENCE_MS, null, { ref: false })]);
    },
  };
}
export type Usage = ReturnType<typeof startUsage>;
