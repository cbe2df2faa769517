/**
 * Runs every module of this folder, one after the other and each in a process of its own, so that none measures
 * the garbage of another. A module exports `run(): Promise<Measure[]>`.
 */
import { fork } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

export interface Measure {
  what: string;
  result: string;
  /** What was promised, and whether the result keeps it. */
  goal?: string;
  /**
   * Left out, the row prints no verdict. Only false counts as missed and makes the exit code 1.
   */
  ok?: boolean;
}

const PATIENCE_MS = 300_000;

/**
 * Forks this same file with the module's name as argument, which sends the child into the branch
 * at the bottom. A child that crashes or outlasts PATIENCE_MS becomes a row with ok: false instead
 * of a rejection, so the modules after it still run.
 */
function measure(module: string): Promise<Measure[]> {
  const child = fork(import.meta.filename, [module], {
    execArgv: ['--expose-gc'],
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
    timeout: PATIENCE_MS,
    killSignal: 'SIGKILL',
  });
  let log = '';
  const keep = (text: Buffer) => {
    log = (log + text).slice(-2000);
  };
  child.stdout?.on('data', keep);
  child.stderr?.on('data', keep);
  return new Promise(resolve => {
    let measures: Measure[] = [];
    child.on('message', message => {
      measures = message as Measure[];
    });
    // Close comes once the output pipes have ended too, so log holds the child's last words.
    child.on('close', (code, signal) => {
      if (code !== 0) console.error(log);
      const failure = { what: module, result: signal ? 'took too long' : 'failed', ok: false };
      resolve(code === 0 ? measures : [failure]);
    });
  });
}

function print(measures: Measure[]) {
  const widest = Math.max(...measures.map(({ what }) => what.length));
  for (const { what, result, goal, ok } of measures) {
    const verdict = ok === undefined ? '' : ok ? 'ok' : 'MISSED';
    console.log(`${what.padEnd(widest)}  ${result.padEnd(22)} ${goal ? `goal: ${goal}` : ''} ${verdict}`);
  }
}

const [, , only] = process.argv;
// A forked child has process.send and takes the argument as the module to run. From a shell the
// same argument is a prefix: "st" picks store.ts.
if (process.send && only) {
  const { run } = await import(join(import.meta.dirname, only));
  const measures: Measure[] = await run();
  // Exits only once the message is handed over, and does so even if the module left sockets or
  // timers open.
  process.send(measures, () => process.exit(0));
} else {
  const modules = readdirSync(import.meta.dirname).filter(
    name => name.endsWith('.ts') && name !== 'run.ts' && (!only || name.startsWith(only)),
  );
  let missed = false;
  for (const module of modules) {
    const measures = await measure(module);
    print(measures);
    missed ||= measures.some(({ ok }) => ok === false);
  }
  process.exitCode = missed ? 1 : 0;
}
