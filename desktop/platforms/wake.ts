import { createTimers } from '../lib/timers.ts';
import type { Shell } from '../shell/index.ts';

/** The network needs a moment to return. */
const WAKE_DELAY_MS = 3000;

/** After sleep every socket is dead, even one that still looks open: connectors start over at once. */
export function createWake(shell: Pick<Shell, 'on'>) {
  const callbacks = new Map<string, () => void>();
  const timers = createTimers();

  let isAsleep = false;

  function run() {
    isAsleep = false;
    for (const [name, callback] of callbacks) {
      try {
        callback();
      } catch (error) {
        console.warn(`[wake] ${name}:`, error);
      }
    }
  }

  const letGo = [
    shell.on('suspend', () => {
      isAsleep = true;
    }),
    shell.on('resume', () => {
      console.log('[wake] PC woke up; reconnecting chat and alerts');
      timers.after(WAKE_DELAY_MS, run);
    }),
  ];

  return {
    /** It sleeps, or has just woken up. */
    isAsleep: () => isAsleep,
    /** The same name again replaces its callback. Answers the function that takes it off. */
    onWake(name: string, callback: () => void) {
      callbacks.set(name, callback);
      return () => {
        if (callbacks.get(name) === callback) callbacks.delete(name);
      };
    },
    stop() {
      for (const release of letGo) release();
      timers.stop();
    },
  };
}
export type Wake = ReturnType<typeof createWake>;
