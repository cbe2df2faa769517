import { createEvents } from '../../lib/events.ts';
import { settle } from '../hold.ts';
import type { ShellEvents } from '../types.ts';

interface Deps {
  onEnding: () => void;
  /** Answers false when a window refused to close. */
  closeWindows: () => boolean;
  windowsGone: () => Promise<unknown>;
  /** Waits for boxes that the streamer hasn't answered yet. */
  allRead: () => Promise<unknown>;
  /** Ends the browsers and gives the lock back. */
  release: () => Promise<unknown>;
}

/** From the first signal to the end of the process, in the order that the Shell promises. */
export function createLifeCycle({ onEnding, closeWindows, windowsGone, allRead, release }: Deps) {
  const events = createEvents<ShellEvents>('app');
  let quitting = false;
  let signalledAt = 0;
  let hurry = () => {};
  const hurried = new Promise<void>(resolve => {
    hurry = resolve;
  });

  async function end() {
    await settle([windowsGone()]);
    const held: Promise<unknown>[] = [];
    events.emit('willQuit', work => held.push(work));
    await settle(held);
    await Promise.race([allRead(), hurried]);
    await settle([release()]);
    process.exit(0);
  }

  function quit({ mayRefuse = true } = {}) {
    if (quitting) return;
    quitting = true;
    const refuse = () => {
      quitting = false;
    };
    events.emit('beforeQuit', mayRefuse ? refuse : null);
    quitting &&= closeWindows();
    if (!quitting) return;
    onEnding();
    void end();
  }

  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP'] as const) {
    process.on(signal, () => {
      // Whoever presses Ctrl+C again doesn't want to wait. "npm start" passes the first one on a second time.
      if (signalledAt && Date.now() - signalledAt > 500) process.exit(1);
      signalledAt = Date.now();
      hurry();
      quit({ mayRefuse: false });
    });
  }
  if (process.platform !== 'win32') process.on('SIGCONT', () => events.emit('resume'));

  return { ...events, quit: () => quit(), isQuitting: () => quitting };
}
