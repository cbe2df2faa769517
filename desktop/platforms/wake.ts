import { createTimers } from '../lib/timers.ts';
import type { Shell } from '../shell/index.ts';

/** The network needs a moment to return. */
const WAKE_DELAY_MS = 3000;

/** After sleep every socket is dead, even one that still looks open: connectors start over at once. */
export function createWake(shell: Pick<Shell, 'on'>) {
  const callbacks = new Map<string, () => void>();
  const timers = createTimers();

  function run() {
    for (const [name, callback] of callbacks) {
      try {
        callback();
      } catch (error) {
        console.warn(`[wake] ${name}:`, error);
      }
    }
  }

  const stopListening = shell.on('resume', () => {
    console.log('[wake] PC woke up; reconnecting chat and alerts');
    timers.after(WAKE_DELAY_MS, run);
  });

  return {
    /** The same name again replaces its callback. Answers the function that takes it off. */
    onWake(name: string, callback: () => void) {
      callbacks.set(name, callback);
      return () => {
        if (callbacks.get(name) === callback) callbacks.delete(name);
      };
    },
    stop() {
      stopListening();
      timers.stop();
    },
  };
}
export type Wake = ReturnType<typeof createWake>;
