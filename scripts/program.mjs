// What opens the app from its source: Electron on Windows and macOS, elsewhere Node with an installed Chromium.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { installBrowser, installFfmpeg } from './setup.mjs';

export const root = join(dirname(fileURLToPath(import.meta.url)), '..');
export const node = join(
  root,
  'node_modules',
  'node',
  'bin',
  process.platform === 'win32' ? 'node.exe' : 'node',
);

/** Electron's program, fetched on the first start. Null on Linux, and where it can't be had. */
function findElectron() {
  if (process.platform !== 'win32' && process.platform !== 'darwin') return null;
  const folder = join(root, 'node_modules', 'electron');
  const program = () => {
    try {
      const path = join(folder, 'dist', readFileSync(join(folder, 'path.txt'), 'utf8'));
      return existsSync(path) ? path : null;
    } catch {
      return null;
    }
  };
  if (!program()) {
    console.log('Fetching Electron (once) ...');
    spawnSync(node, [join(folder, 'install.js')], { cwd: folder, stdio: 'inherit' });
  }
  return program();
}

/** The program and its arguments for the app whose package.json lies in `folder` and names `main`. */
export async function findProgram(folder, main) {
  const electron = findElectron();
  // Electron reads the app's name and version there, so it is given the whole folder.
  if (electron) return [electron, folder];
  await installBrowser();
  // Node reads its code faster the second time.
  process.env.NODE_COMPILE_CACHE ??= join(root, 'out', 'compiled');
  installFfmpeg();
  return [node, '--enable-source-maps', join(folder, main)];
}
