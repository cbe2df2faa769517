import { setTimeout as wait } from 'node:timers/promises';
import { msg } from '#shared/msg.ts';
import { orElse } from '../lib/guard.ts';
import { withoutPaths } from '../lib/withoutPaths.ts';
import { QUIT_FOR_UPDATE, type Shell } from '../shell/index.ts';
import type { Switches } from '../switches.ts';

interface Deps {
  shell: Pick<Shell, 'app' | 'dialogs' | 'exit' | 'openExternal' | 'whenReady'>;
  switches: Pick<Switches, 'sandbox' | 'underTest'>;
  installId: () => string;
  /** The service's website. */
  site: string;
  /** Part of the app that may be what failed: loaded inside a guard. */
  loadTranslator: () => Promise<(text: string) => string>;
}

const REPORT_TIMEOUT_MS = 6000;
const REPORT_PATIENCE_MS = 3000;

const WORDS = {
  title: msg("Sendaro couldn't start"),
  message: msg("Sendaro couldn't start because of a problem in this version. We've been told about it."),
  detail: msg(
    'Download the newest version and install it over this one. Your settings, sign-ins and overlays stay as they are.',
  ),
  download: msg('Download the newest version'),
  close: msg('Close'),
};

/** The error's first line without paths: those hold the name of the computer's user. */
export function shortMessage(error: unknown): string {
  const text = String((error as Error | null)?.message || error || 'unknown error');
  const [line = ''] = text.split(/\r?\n/, 1);
  return withoutPaths(line).slice(0, 200);
}

/** What a streamer gets when a version can't start: plain words, a way to the newest one, and a short report. */
export function createFailedStart({ shell, switches, installId, site, loadTranslator }: Deps) {
  async function report(error: unknown) {
    if (!shell.app.packaged || switches.sandbox || switches.underTest) return;
    await fetch(`${site}/api/app-start-failed`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({
        version: shell.app.version,
        platform: process.platform === 'darwin' ? 'mac' : 'win',
        installId: installId(),
        message: shortMessage(error),
      }),
      signal: AbortSignal.timeout(REPORT_TIMEOUT_MS),
    });
  }

  async function words() {
    const t = await loadTranslator().catch(() => (text: string) => text);
    return Object.fromEntries(
      Object.entries(WORDS).map(([name, text]) => [name, orElse(text, () => t(text) || text)]),
    ) as typeof WORDS;
  }

  return async (error: unknown): Promise<never> => {
    console.error("[start] the app couldn't start:", error);
    // The newest installer is at work already.
    if (process.argv.includes(QUIT_FOR_UPDATE)) return shell.exit(1);
    await shell.whenReady();
    const reported = report(error).catch(() => {});
    try {
      const { title, message, detail, download, close } = await words();
      const buttons = [download, close];
      const answer = await shell.dialogs.ask({
        kind: 'error',
        title,
        message,
        detail,
        buttons,
        preferred: 0,
        cancel: 1,
      });
      if (answer === 0) await shell.openExternal(`${site}/download`);
    } catch {
      // A box that can't be shown, or a browser that can't be opened, still ends the start.
    }
    await Promise.race([reported, wait(REPORT_PATIENCE_MS, undefined, { ref: false })]);
    return shell.exit(1);
  };
}
