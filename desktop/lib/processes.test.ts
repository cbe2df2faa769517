/*
 * Runs real child processes, with Node itself as the program, to check that the launcher leaves
 * nothing behind. A launched child starts a grandchild and prints its id, and the tests then watch
 * that id until the process is gone. The launcher ends a whole process group, so the grandchild's
 * death shows that more than the direct child was reached.
 */
import { execFileSync, spawn } from 'node:child_process';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createLauncher } from './processes.ts';

const isAlive = (pid: number) => {
  try {
    // Signal 0 delivers nothing and only checks that the process exists; it throws for one that is
    // gone.
    process.kill(pid, 0);
    // A zombie that nobody has reaped yet is gone all the same.
    return !execFileSync('ps', ['-o', 'stat=', '-p', String(pid)], { encoding: 'utf8' }).startsWith('Z');
  } catch {
    return false;
  }
};

/** A child that starts a child of its own, and prints that one's id. */
const family = `
  const { spawn } = require('node:child_process');
  const child = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
  console.log(child.pid);
  process.on('SIGTERM', () => {});
  setInterval(() => {}, 1000);`;

test.skipIf(process.platform === 'win32')(
  'stopping ends the whole tree, also one that ignores the request',
  async () => {
    const launcher = createLauncher();
    const child = launcher.launch(process.execPath, ['-e', family], { name: 'test' });
    const grandchild = await new Promise<number>(resolve =>
      child.stdout?.once('data', text => resolve(Number(text))),
    );
    expect(isAlive(grandchild)).toBe(true);
    // The child swallows SIGTERM, so only the SIGKILL that follows after 100 ms can end it.
    await launcher.stop(child, 100);
    await expect.poll(() => isAlive(grandchild)).toBe(false);
  },
);

test('one that listens is asked to end by itself', async () => {
  const launcher = createLauncher();
  const script =
    "process.stdin.on('data', word => process.exit(String(word) === 'q' ? 7 : 8)); console.log('up')";
  const child = launcher.launch(process.execPath, ['-e', script], { name: 'test', farewell: 'q' });
  await new Promise(resolve => child.stdout?.once('data', resolve));
  await launcher.stop(child);
  // 7 shows that "q" arrived: other input gives 8, and death by a signal leaves the code null.
  expect(child.exitCode).toBe(7);
});

// On `process.exit` the launcher's exit handler kills the group. SIGKILL runs no handler, which
// leaves it to the guard shell, whose input ends with the app.
test.skipIf(process.platform === 'win32').each([
  ['ends', 'process.exit(0)'],
  ['is killed', "process.kill(process.pid, 'SIGKILL')"],
])('nothing outlives an app that %s', async (_, end) => {
  // The launcher runs in a process of its own here, since that process has to die while the test
  // goes on.
  const program = `
    import { createLauncher } from ${JSON.stringify(join(import.meta.dirname, 'processes.ts'))};
    const child = createLauncher().launch(process.execPath, ['-e', ${JSON.stringify(family)}], { name: 'test' });
    child.stdout.once('data', text => { console.log(String(text).trim()); ${end}; });`;
  const app = spawn(process.execPath, ['--input-type=module', '-e', program]);
  const grandchild = await new Promise<number>(resolve =>
    app.stdout.once('data', text => resolve(Number(text))),
  );
  await expect.poll(() => isAlive(grandchild)).toBe(false);
});

test('a program that is not there is reported without its arguments, and holds up no quit', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const launcher = createLauncher();
  launcher.launch('no-such-program', ['--key=secret'], { name: 'relay' });
  // The failure to start is reported a moment after the launch, so `stopAll` still finds the child
  // and must settle on its "error" instead of an "exit".
  await launcher.stopAll();
  expect(warn.mock.calls).toEqual([["[relay] can't start:", 'ENOENT']]);
});
