// Types, format, lint and boundaries, all at once; the slowest decides.
import { spawn } from 'node:child_process';

/**
 * Programs and paths are relative: this needs the project folder as working directory, and `tsc`
 * and `biome` on the PATH, as npm scripts have them.
 */
const CHECKS = {
  'types of the main process': ['tsc', '-p', 'desktop'],
  'types of the pages': ['tsc', '-p', 'src'],
  'types of the tests': ['tsc', '-p', 'test'],
  'format and lint': ['biome', 'check', '--error-on-warnings', '--max-diagnostics=40', '.'],
  boundaries: ['node', 'scripts/boundaries.mjs'],
  'platforms by name': ['node', 'scripts/platformIds.ts'],
  'overlays in an older OBS': ['node', 'scripts/overlaySheets.ts'],
  texts: ['node', 'scripts/texts/index.ts'],
};

/**
 * Never rejects: a program that can't start counts as failed, so `Promise.all` below still waits
 * for the other checks.
 */
const run = ([program, ...args]) =>
  new Promise(resolve => {
    // npm's `tsc` and `biome` are .cmd files on Windows, which need a shell. It gets the arguments
    // unquoted, so none may hold a blank.
    const child = spawn(program, args, { shell: process.platform === 'win32' });
    let output = '';
    child.stdout.on('data', text => (output += text));
    child.stderr.on('data', text => (output += text));
    child.on('error', error => resolve({ ok: false, output: String(error) }));
    // Unlike `exit`, `close` waits until both streams have ended, so no output is cut off. A
    // killed check has the code null and fails.
    child.on('close', code => resolve({ ok: code === 0, output }));
  });

const results = await Promise.all(
  Object.entries(CHECKS).map(async ([name, line]) => ({ name, ...(await run(line)) })),
);
for (const { name, ok, output } of results) {
  console.log(`${ok ? 'ok  ' : 'FAIL'} ${name}`);
  if (!ok) console.log(output);
}
process.exit(results.every(({ ok }) => ok) ? 0 : 1);
