// Opens the app: installs what is missing, builds when a source changed, then starts it.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
// Reading it installs the packages.
import { installBrowser } from './setup.mjs';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const onWindows = process.platform === 'win32';
const node = join(root, 'node_modules', 'node', 'bin', onWindows ? 'node.exe' : 'node');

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

const electron = findElectron();
if (!electron) await installBrowser();
const built = spawnSync(node, [join(root, 'scripts', 'build.ts'), 'app'], { stdio: 'inherit' });
if (built.status !== 0) process.exit(1);

// Electron reads the program's name and version beside it, so it is given the whole folder.
const [program, ...args] = electron
  ? [electron, root]
  : [node, '--enable-source-maps', join(root, 'out', 'desktop', 'start.js')];
const app = spawn(program, [...args, ...process.argv.slice(2)], { stdio: 'inherit' });

// npm passes a signal on to the shell between us, which dies of it and tells nobody.
const parent = process.ppid;
setInterval(() => process.ppid !== parent && app.kill('SIGTERM'), 300);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => app.kill(signal));
app.on('exit', (code, signal) => process.exit(signal ? 1 : code));
