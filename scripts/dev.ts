// Opens the app beside its sources: pages change while they are open, and each change of the main process starts it
// anew.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createBuilder } from 'vite';
import { oneAfterAnother } from '../desktop/lib/oneAfterAnother.ts';
import { QUIT_FOR_UPDATE } from '../desktop/shell/types.ts';
import { servePages } from './dev/pages.ts';
import { findProgram, root } from './program.mjs';

/** Beside the build that ships, which tests may replace meanwhile. */
const folder = join(root, 'out', 'dev');

const pages = await servePages();
const [program, ...args] = await findProgram(folder, 'start.js');
let app: ChildProcess | null = null;
let ending = false;

function open() {
  const facts = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'));
  writeFileSync(join(folder, 'package.json'), JSON.stringify({ ...facts, main: 'start.js' }));
  const opened = spawn(program, [...args, ...process.argv.slice(2)], {
    stdio: 'inherit',
    env: { ...process.env, SENDARO_PAGES: pages },
  });
  opened.on('exit', code => {
    if (app !== opened) return;
    app = null;
    if (code === 0) void end();
    else console.log('[dev] the app ended with an error: the next change starts it anew');
  });
  app = opened;
}

/** In the app's own order, with its last saves. */
async function quit() {
  const open = app;
  app = null;
  if (!open) return;
  const ended = once(open, 'exit');
  // Windows knows no signal that a program could answer, but the app makes room for its installer.
  if (process.platform === 'win32') spawn(program, [...args, QUIT_FOR_UPDATE], { stdio: 'ignore' });
  else open.kill();
  await ended;
}

const restart = oneAfterAnother(async () => {
  await quit();
  if (!ending) open();
});

async function end() {
  if (ending) return;
  ending = true;
  await quit();
  process.exit();
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, end);
// npm passes a signal on to the shell between us, which dies of it and tells nobody.
const parent = process.ppid;
setInterval(() => process.ppid !== parent && end(), 300);

const builder = await createBuilder({
  configFile: join(root, 'vite.config.ts'),
  logLevel: 'warn',
  // Some package managers keep one copy of a library for all projects: whatever they do to it is no change here.
  environments: { desktop: { build: { outDir: folder, watch: { exclude: '**/node_modules/**' } } } },
});
const watcher = await builder.build(builder.environments.desktop!);
if (!('on' in watcher)) throw new Error('The main process is not watched.');
watcher.on('event', event => {
  if (event.code === 'BUNDLE_END') void restart();
  if (event.code === 'ERROR') console.error(event.error.message);
  if ('result' in event) void event.result?.close();
});
