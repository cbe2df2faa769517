// Installs what a fresh machine lacks. Runs under any Node from 18 on, before a single package is there.
import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const onWindows = process.platform === 'win32';
/** In the quotes and with the escapes that NODE_OPTIONS wants. */
const asProjectNode = JSON.stringify(join(root, 'scripts', 'asProjectNode.cjs'));
const modules = join(root, 'node_modules');
const stamp = join(modules, '.sendaro-lock');
/** Written by npm at the end of an installation. */
const record = join(modules, '.package-lock.json');

function packagesWanted() {
  const lock = readFileSync(join(root, 'package-lock.json'));
  return createHash('sha256').update(lock).digest('hex');
}

function installPackages() {
  const wanted = packagesWanted();
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return;
  console.log('Installing packages (once, and when they change) ...');
  // "ci" begins by deleting everything, which Windows refuses while the Node in there runs this script.
  const line = existsSync(record) ? ['install', '--no-save'] : ['ci'];
  // An installation that is interrupted now is done anew.
  rmSync(stamp, { force: true });
  rmSync(record, { force: true });
  // A shell only for npm.cmd on Windows; nothing in the line comes from outside.
  const done = spawnSync('npm', [...line, '--include=dev', '--no-audit', '--no-fund', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    shell: onWindows,
    env: { ...process.env, NODE_OPTIONS: `${process.env.NODE_OPTIONS ?? ''} --require ${asProjectNode}` },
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
    const program = join(modules, 'node', 'bin', name);
    return existsSync(program) && spawnSync(program, ['--version']).status === 0;
  };
  if (works()) return;
  spawnSync('node', ['installArchSpecificPackage'], {
    cwd: join(modules, 'node'),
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

const isDebianRoot = () => existsSync('/etc/debian_version') && process.getuid?.() === 0;

/** Any other machine does without what it lacks. */
function installTool(name, ask, otherwise) {
  if (!isDebianRoot() || spawnSync(name, [ask]).status === 0) return;
  console.log(`Installing ${name} (once) ...`);
  try {
    execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
    installDebian(name);
  } catch {
    console.warn(`${name} could not be installed: ${otherwise}.`);
  }
}
/** Speaks in tests, where the system has no voices of its own. */
const installVoice = () => installTool('espeak-ng', '--version', 'the tests go without its voice');
export const installFfmpeg = () => installTool('ffmpeg', '-version', 'the simulcast can send nothing');

export async function installBrowser() {
  const { findChromium } = await import(
    pathToFileURL(join(root, 'desktop', 'shell', 'chromium', 'find.mjs')).href
  );
  if (findChromium()) return;
  console.log('Installing Chromium (once) ...');
  try {
    if (isDebianRoot()) {
      execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit' });
      installDebian('chromium', 'fonts-noto-cjk', 'fonts-noto-color-emoji');
      // Only makes the tests faster, and older systems don't have it.
      installDebian('chromium-headless-shell');
    } else {
      const cli = join(modules, 'playwright-core', 'cli.js');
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
if (process.argv.includes('--browser')) {
  await installBrowser();
  installVoice();
  installFfmpeg();
}
