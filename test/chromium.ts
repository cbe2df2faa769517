import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { vi } from 'vitest';
import { createChromiumShell } from '../desktop/shell/chromium/index.ts';

/** The real shell with unseen windows and a data folder of its own, for what reads outside pages. */
export function startShell() {
  const folder = mkdtempSync(join(tmpdir(), 'sendaro-shell-'));
  const shell = createChromiumShell({ headless: true });
  shell.paths.setUserData(folder);

  return {
    shell,
    /** Quits as the app does, as far as a test can. */
    async stop() {
      const ended = new Promise<void>(resolve => {
        vi.spyOn(process, 'exit').mockImplementation((() => resolve()) as never);
      });
      shell.quit();
      await ended;
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
