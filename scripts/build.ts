// Builds what is named, unless the build that is there was made from the same sources. Whoever asks meanwhile waits,
// and takes it too.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { globSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';

interface Build {
  /** Every build empties it, so a mark in it tells of no other one. */
  folder: string;
  options: string[];
}
const BUILDS: Record<string, Build> = {
  app: { folder: 'out/desktop', options: ['--app'] },
  ground: { folder: 'out/ground', options: ['--config', 'test/ground/vite.config.ts'] },
  pseudo: { folder: 'out/pseudo/desktop', options: ['--app', '--config', 'test/pseudo/vite.config.ts'] },
};
const SOURCES = ['{src,desktop,scripts,test/ground,test/locales,test/pseudo}/**/*.*', '*.{json,ts}'];
const LONGEST_WAIT_MS = 10 * 60_000;

/** When the tests began that ask, in milliseconds. */
const { SENDARO_TESTS_SINCE } = process.env;

process.chdir(join(import.meta.dirname, '..'));

/** Changes with every source that is added, edited or removed. */
function stateOfSources() {
  const hash = createHash('sha1');
  for (const file of globSync(SOURCES, { exclude: ['**/*.test.*'] }).sort()) {
    const { mtimeMs, size } = statSync(file);
    hash.update(`${file} ${mtimeMs} ${size}\n`);
  }
  return hash.digest('hex');
}

function readMark(path: string): { sources: string; at: number } {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return { sources: '', at: 0 };
  }
}

function build({ folder, options }: Build) {
  const path = join(folder, '.built');
  const mark = readMark(path);
  // A second build during the same tests would take the files from pages that are open.
  if (SENDARO_TESTS_SINCE && mark.at >= Number(SENDARO_TESTS_SINCE)) return;
  const sources = stateOfSources();
  const at = Date.now();
  if (mark.sources !== sources) {
    console.log('Building (when something changed) ...');
    const vite = join('node_modules', 'vite', 'bin', 'vite.js');
    const { status } = spawnSync(process.execPath, [vite, 'build', '--logLevel', 'warn', ...options], {
      stdio: 'inherit',
      env: { ...process.env, NODE_ENV: 'production' },
    });
    if (status !== 0) process.exit(1);
  }
  writeFileSync(path, JSON.stringify({ sources, at }));
}

mkdirSync('out', { recursive: true });
// The system lets go of this lock when the process ends, however it ends.
const turn = new DatabaseSync('out/.turn', { timeout: LONGEST_WAIT_MS });
turn.exec('BEGIN EXCLUSIVE');
for (const name of process.argv.slice(2)) build(BUILDS[name]!);
turn.close();
