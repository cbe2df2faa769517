/*
 * Runs the boundaries script on tiny projects and checks which imports it refuses between the
 * app's folders. `check` writes the files to a temporary folder, starts the script there and turns
 * its exit code into a yes or no, with the output beside it. The table holds imports that must be
 * refused, the last test those that must pass.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';

/**
 * Absolute, because the script is started from another folder.
 */
const SCRIPT = join(import.meta.dirname, '..', 'scripts', 'boundaries.mjs');

/** Checks a project that consists of these files alone. */
function check(files: Record<string, string>) {
  const folder = mkdtempSync(join(tmpdir(), 'boundaries-'));
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), text);
  }
  // The script is given no path: the project is the folder it is started in.
  const { status, stdout } = spawnSync(process.execPath, [SCRIPT], { cwd: folder, encoding: 'utf8' });
  rmSync(folder, { recursive: true });
  // A script that a signal ends has the status null, which counts as refused.
  return { allowed: status === 0, stdout };
}

// Each row is a project of one file, so what it imports doesn't exist and the paths alone must
// decide. The rows also vary how an import is written: for types only, by `await import`, over
// several lines, or for a stylesheet without any name.
test.each([
  ['src/shared/a.ts', "import { x } from '../services/api.ts';"],
  ['src/app/a.ts', "import type { Hub } from '../../desktop/hub/index.ts';"],
  ['desktop/hub/a.ts', "import { t } from '../../src/i18n/index.ts';"],
  ['desktop/app/a.ts', "import { app } from 'electron/main';"],
  ['desktop/app/a.ts', "const { chromium } = await import('playwright-core');"],
  ['src/app/a.ts', "import { readFileSync } from 'node:fs';"],
  ['desktop/hub/a.ts', "import { createServer } from '../server/index.ts';"],
  ['desktop/app/a.ts', "import { createUpdater } from '../shell/electron/updater.ts';"],
  ['desktop/hub/a.ts', "import {\n  sweep,\n} from '../store/sweep.ts';"],
  ['desktop/features/bot/a.ts', "import { speak } from '../speech/index.ts';"],
  ['desktop/hub/a.ts', "import { createBot } from '../features/bot/index.ts';"],
  ['src/features/bot/A.tsx', "import { Voice } from '../speech/Voice.tsx';"],
  ['src/features/bot/A.tsx', "import '../speech/voice.css';"],
  ['desktop/platforms/a.ts', "import type { Hub } from '../hub/index.ts';"],
  ['src/services/a.ts', "import { Button } from '../components/controls/index.ts';"],
  ['src/features/bot/pages.ts', "import Page from './Page.tsx';"],
  ['src/components/A.tsx', "import { Voice } from '../features/speech/index.ts';"],
])('%s may not say %s', (path, text) => {
  const { allowed, stdout } = check({ [path]: text });
  expect(allowed).toBe(false);
  // A crash would end with a failing code as well. The file's name in the output shows that the
  // script really reported it.
  expect(stdout).toContain(path);
});

// Close neighbours of the refused rows: the hub may take a type from `store/sweep.ts` but no
// value, and a feature may load another one's page by `import()`.
test('the right doors are open', () => {
  const { allowed, stdout } = check({
    'desktop/hub/a.ts': `
      import type { Sweep } from '../store/sweep.ts';
      import { createStore } from '../store/index.ts';
      import { guard } from '../lib/guard.ts';
      import { PLATFORM_IDS } from '#shared/platforms/ids.ts';`,
    'desktop/server/a.ts': "import { sweep } from '../store/sweep.ts';",
    'desktop/shell/electron/a.ts': "import { app } from 'electron';",
    'desktop/server/b.ts': "import { createBot } from '../features/bot/index.ts';",
    'desktop/features/bot/a.ts':
      "import { rules } from './commands/rules.ts';\nimport { find } from '../../platforms/index.ts';",
    'src/app/a.tsx': "import { t } from '../i18n/index.ts';",
    'src/app/b.tsx': "const load = () => import('../features/bot/Page.tsx');",
    'src/features/bot/pages.ts': `
      import { linkTo } from '../../components/nav/record.ts';
      import pill from '../speech/view.ts';
      const load = () => import('../speech/Page.tsx');`,
    'src/features/bot/Page.tsx': "import { Voice } from '../speech/index.ts';",
  });
  // Comes before the exit code, so that a failure shows what the script said.
  expect(stdout.trim()).toBe('');
  expect(allowed).toBe(true);
});
