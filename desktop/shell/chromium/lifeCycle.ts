import { createEvents } from '../../lib/events.ts';
import type { ShellEvents } from '../index.ts';

const LONGEST_HOLD_MS = 5000;

interface Deps {
  /** Answers false when a window refused to close. */
  closeWindows: () => boolean;
  /** Ends the browsers and gives the lock back. */
  release: () => Promise<unknown>;
  onEnding: () => void;
}

/** From the first signal to the end of the process, in the order that the Shell promises. */
export function createLifeCycle({ closeWindows, release, onEnding }: Deps) {
  const events = createEvents<ShellEvents>('app');
  let quitting = false;

  const atMost = (work: Promise<unknown>) =>
    Promise.race([work, new Promise(resolve => setTimeout(resolve, LONGEST_HOLD_MS))]);

  async function end() {
    const held: Promise<unknown>[] = [];
    events.emit('willQuit', work => held.push(work));
    await atMost(Promise.allSettled(held));
    await atMost(release());
    process.exit(0);
  }

  function quit() {
    if (quitting) return;
    quitting = true;
    onEnding();
    events.emit('beforeQuit');
    if (closeWindows()) void end();
    else quitting = false;
  }

  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) {
    process.on(signal, () => {
      // Whoever presses Ctrl+C twice doesn't want to wait.
      if (quitting) process.exit(1);
      quit();
    });
  }
  if (process.platform !== 'win32') process.on('SIGCONT', () => events.emit('resume'));

  return { ...events, quit, isQuitting: () => quitting };
}
