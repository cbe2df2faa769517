import { execFileSync, spawn } from 'node:child_process';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { newUserData } from '../../test/store.ts';

const FOLDERS = 10;
const INTERRUPTED_WRITES = 100;
/** On a busy machine fewer have to do, however long they take. */
const ENOUGH_MS = 5_000;
const LEAST = 20;

const { userData: home, remove } = newUserData();
afterAll(remove);

/** Node alone starts several times faster than Node that compiles the store first. */
function bundle(): string {
  const options = { configFile: false, logLevel: 'error', build: { ssr: 'test/saveLoop.ts', outDir: home } };
  const script = `import { build } from 'vite'; await build(${JSON.stringify(options)})`;
  execFileSync(process.execPath, ['--input-type=module', '-e', script]);
  return join(home, 'saveLoop.js');
}

/** Loads, saves busily and is killed after a moment. Answers what it said. */
function liveAndDie(program: string, data: string): Promise<string[][]> {
  return new Promise((resolve, reject) => {
    const args = [program, data, `${FOLDERS}`];
    const child = spawn(process.execPath, args, { stdio: ['ignore', 'pipe', 'inherit'] });
    let output = '';
    let dying = false;
    child.stdout.on('data', (text: Buffer) => {
      output += text;
      if (dying || !output.includes('all loaded')) return;
      dying = true;
      // The delayed write starts after 200 ms.
      setTimeout(() => child.kill('SIGKILL'), 190 + Math.random() * 60);
    });
    child.on('error', reject);
    child.on('close', () => resolve(output.split('\n').map(line => line.split(' '))));
  });
}

test('killed at any moment of a busy save loop, it starts again with the last state or a later one', async () => {
  const program = bundle();
  const until = Date.now() + ENOUGH_MS;
  let interrupted = 0;

  async function streamer(name: string) {
    const known = new Map<string, number>();
    while (interrupted < (Date.now() < until ? INTERRUPTED_WRITES : LEAST)) {
      for (const [folder = '', what, ...states] of await liveAndDie(program, join(home, name))) {
        expect(what, states.join(' ')).not.toBe('warned');
        const state = Number(states[0]);
        if (what === 'holds' && known.has(folder)) {
          expect(state).toBeGreaterThanOrEqual(known.get(folder)!);
          expect(new Set(states).size, `one state, not a mix: ${states}`).toBe(1);
          interrupted++;
        }
        if (state > 0) known.set(folder, state);
      }
    }
  }
  await Promise.all(['a', 'b', 'c', 'd'].map(streamer));
});
