// Installs what a fresh machine lacks. Runs under any Node from 18 on, before a single package is there.
import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const onWindows = process.platform === 'win32';
const stamp = join(root, 'node_modules', '.sendaro-lock');

function packagesWanted() {
  const lock = readFileSync(join(root, 'package-lock.json'));
  return createHash('sha256').update(lock).digest('hex');
}

function installPackages() {
  const wanted = packagesWanted();
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Installing packages (once, and when they change) ...');
  // A shell only for npm.cmd on Windows; nothing in the line comes from outside.
  const done = spawnSync('npm', ['ci', '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: onWindows,
  });
  if (done.status !== 0)
    stop('The packages could not be installed. Check the internet connection and try again.');
  ensureRuntime();
  writeFileSync(stamp, wanted);
}

/** The `node` package fetches its program in an install script, which careful npm settings skip. */
function ensureRuntime() {
  const works = () => {
    const name = onWindows ? 'node.exe' : 'node';
    const program = join(root, 'node_modules', 'node', 'bin', name);
    return existsSync(program) && spawnSync(program, ['--version']).status === 0;
  };
  if (works()) return;
  spawnSync('node', ['installArchSpecificPackage'], {
    cwd: join(root, 'node_modules', 'node'),
    stdio: 'inherit',
    shell: onWindows,
  });
  if (!works())
    stop('The Node runtime of this project could not be installed. Delete node_modules and try again.');
}

function installDebian(...names) {
  execFileSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...names], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}

export async function installBrowser() {
  const { findChromium } = await import(
    pathToFileURL(join(root, 'desktop', 'shell', 'chromium', 'find.mjs')).href
  );
  if (findChromium()) return;
  console.log('Installing Chromium (once) ...');
  const debianRoot = existsSync('/etc/debian_version') && process.getuid?.() === 0;
  try {
    if (debianRoot) {
      execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
      installDebian('chromium', 'fonts-noto-cjk');
      // Only makes the tests faster, and older systems don't have it.
      installDebian('chromium-headless-shell');
    } else {
      const cli = join(root, 'node_modules', 'playwright-core', 'cli.js');
      execFileSync(process.execPath, [cli, 'install', 'chromium'], { stdio: 'inherit' });
    }
  } catch {
    // The next line tells what to do.
  }
  if (!findChromium()) {
    stop('No Chromium was found. Install Chromium or Chrome, or set SENDARO_CHROMIUM to its program file.');
  }
}

function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}

installPackages();
if (process.argv.includes('--browser')) await installBrowser();
