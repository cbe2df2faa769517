// Opens the app: installs what is missing, builds when a source changed, then starts it.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readdirSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import './setup.mjs';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const onWindows = process.platform === 'win32';
const program = name => join(root, 'node_modules', '.bin', onWindows ? `${name}.cmd` : name);

/** When anything below changed last, deleted files included: that changes their folder. */
function changedAt(path) {
  const { mtimeMs } = statSync(path);
  if (!statSync(path).isDirectory()) return mtimeMs;
  return Math.max(mtimeMs, ...readdirSync(path).map(name => changedAt(join(path, name))));
}

function build() {
  const built = join(root, 'out', 'desktop', 'start.js');
  const sources = ['src', 'desktop', 'package.json', 'package-lock.json', 'vite.config.ts'];
  const newest = Math.max(...sources.map(name => changedAt(join(root, name))));
  if (existsSync(built) && statSync(built).mtimeMs > newest) return;
  const done = spawnSync(program('vite'), ['build', '--app', '--logLevel', 'warn'], {
    cwd: root,
    stdio: 'inherit',
    shell: onWindows,
    env: { ...process.env, NODE_ENV: 'production' },
  });
  if (done.status !== 0) process.exit(1);
}

build();
const child = spawn(
  join(root, 'node_modules', 'node', 'bin', onWindows ? 'node.exe' : 'node'),
  ['--enable-source-maps', join(root, 'out', 'desktop', 'start.js'), ...process.argv.slice(2)],
  { stdio: 'inherit' },
);
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
child.on('exit', (code, signal) => process.exit(signal ? 1 : code));
