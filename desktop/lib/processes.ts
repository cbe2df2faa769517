import { type ChildProcess, type SpawnOptions, spawn, spawnSync } from 'node:child_process';
import type { Writable } from 'node:stream';

interface LaunchOptions extends Omit<SpawnOptions, 'detached' | 'shell'> {
  /** What the log calls it. Arguments carry stream keys and never reach a log. */
  name: string;
  /**
   * What it is told on its input before it is ended; "" closes that. All other ways kill it at once on Windows, and whoever
   * it talks to is left hanging.
   */
  farewell?: string;
}

const FAREWELL_MS = 1500;
const onWindows = process.platform === 'win32';
/** Each line says what runs, and the end of them that the app is gone. */
const ENDS_THE_LAST = 'while read -r next; do all=$next; done; kill -s KILL -- $all';

/** An app that is killed ends nothing itself. Windows does it then; elsewhere this shell waits for that. */
function startGuard() {
  const guard = spawn('/bin/sh', ['-c', ENDS_THE_LAST], {
    stdio: ['pipe', 'ignore', 'ignore'],
    detached: true,
  });
  // Without it, all is as it would be on a quit.
  for (const one of [guard, guard.stdin]) one.on('error', () => {});
  return guard.stdin;
}

/** Ends a process with everything that it started itself. Only while the app quits may this hold up the rest. */
function endTree(child: ChildProcess, signal: NodeJS.Signals, { quitting = false } = {}) {
  if (child.pid === undefined) return;
  if (onWindows) {
    const command = ['taskkill', ['/pid', String(child.pid), '/t', '/f'], { windowsHide: true }] as const;
    // A policy of the PC, or a game that took all the memory, can keep it from starting.
    const alone = () => child.kill('SIGKILL');
    try {
      if (quitting) spawnSync(...command);
      else
        return void spawn(...command)
          .on('error', alone)
          .on('exit', code => code && alone());
    } catch {
      // What it would have ended besides ends with the app.
    }
    alone();
    return;
  }
  try {
    process.kill(-child.pid, signal);
  } catch (error) {
    // The whole group ended in the meantime.
    if ((error as NodeJS.ErrnoException).code !== 'ESRCH') throw error;
  }
}

/** Starts child processes and sees to it that none outlives the app. */
export function createLauncher() {
  const running = new Map<ChildProcess, Pick<LaunchOptions, 'farewell'>>();
  const endAll = () => {
    for (const child of running.keys()) endTree(child, 'SIGKILL', { quitting: true });
  };
  let guard: Writable | null = null;
  function tellGuard() {
    if (onWindows) return;
    guard ??= startGuard();
    const groups = [...running.keys()].flatMap(({ pid }) => (pid ? -pid : []));
    guard.write(`${groups.join(' ')}\n`);
    if (groups.length > 0) return;
    guard.end();
    guard = null;
  }

  function launch(
    command: string,
    args: readonly string[],
    { name, farewell, ...options }: LaunchOptions,
  ): ChildProcess {
    // A group of its own, so that the whole tree can be ended at once.
    const child = spawn(command, args, { windowsHide: true, ...options, detached: !onWindows });
    if (running.size === 0) process.on('exit', endAll);
    running.set(child, { farewell });
    tellGuard();
    // Whoever is gone reads no more. Its end tells that.
    child.stdin?.on('error', () => {});

    const forget = () => {
      running.delete(child);
      tellGuard();
      if (running.size === 0) process.off('exit', endAll);
    };
    child.once('exit', forget);
    child.once('error', error => {
      console.warn(`[${name}] can't start:`, (error as NodeJS.ErrnoException).code ?? error.message);
      forget();
    });
    return child;
  }

  /** Asks politely first; answers once the process is gone. */
  async function stop(child: ChildProcess, patienceMs = 3000) {
    if (child.exitCode !== null || child.signalCode !== null || !running.has(child)) return;
    const gone = new Promise<void>(resolve => {
      child.once('exit', () => resolve());
      // It never started, which shows a moment after the launch.
      child.once('error', () => resolve());
    });
    const { farewell } = running.get(child)!;
    let ask: NodeJS.Timeout | undefined;
    if (farewell === undefined) endTree(child, 'SIGTERM');
    else {
      if (farewell) child.stdin?.write(farewell);
      else child.stdin?.end();
      ask = setTimeout(() => endTree(child, 'SIGTERM'), FAREWELL_MS);
    }
    const force = setTimeout(() => endTree(child, 'SIGKILL'), patienceMs);
    await gone;
    clearTimeout(ask);
    clearTimeout(force);
  }

  return { launch, stop, stopAll: () => Promise.all([...running.keys()].map(child => stop(child))) };
}
export type Launcher = ReturnType<typeof createLauncher>;
