import { orElse } from '../lib/guard.ts';
import { createSparing } from '../lib/sparingWarn.ts';
import type { Shell } from '../shell/index.ts';
import { asText } from './asText.ts';

type Crash = { kind: string } & Record<string, unknown>;

interface Deps {
  shell: Pick<Shell, 'on'>;
  record: (crash: Crash) => void;
  /** For the moments after which the process may be gone. */
  recordNow: (crash: Crash) => void;
}

const facts = (error: unknown) => ({
  message: error instanceof Error ? error.message : asText(error),
  stack: (error as Error | null)?.stack ?? null,
  name: (error as Error | null)?.name ?? null,
});

/**
 * Notes every way in which a part of the app can die. The main process itself always goes on, also while it
 * quits: Electron would hold the quit up with an error box.
 */
export function watchCrashes({ shell, record, recordNow }: Deps) {
  /** A fault in what runs for every chat line would write gigabytes during a stream. */
  const may = createSparing();

  const onException = (error: unknown, origin?: string) => {
    if (!may()) return;
    const crash = { kind: 'uncaughtException', origin: origin || 'uncaughtException', ...facts(error) };
    console.error('[crashLogger] uncaughtException:', crash);
    recordNow(crash);
  };
  const onRejection = (reason: unknown) => {
    if (!may()) return;
    const crash = { kind: 'unhandledRejection', ...facts(reason) };
    console.error('[crashLogger] unhandledRejection:', crash);
    record(crash);
  };

  process.on('uncaughtException', onException);
  process.on('unhandledRejection', onRejection);
  shell.on('windowCreated', window =>
    window.on('pageGone', ({ reason, exitCode }) => {
      const crash = {
        kind: 'renderProcessGone',
        reason: reason || null,
        exitCode: exitCode ?? null,
        url: orElse<string | null>(null, window.address),
        title: orElse<string | null>(null, window.title),
      };
      console.error('[crashLogger] render-process-gone:', crash);
      record(crash);
    }),
  );
  shell.on('childProcessGone', details => {
    if (details.reason !== 'clean-exit') record({ kind: 'childProcessGone', ...details });
  });
}
