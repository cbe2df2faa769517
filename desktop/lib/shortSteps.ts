import { setImmediate as nextTurn } from 'node:timers/promises';

const LONGEST_MS = 5;

/** For long work in small steps: chat and pages get their turn between two of them. */
export function createTurns() {
  let since = performance.now();
  return {
    isOver: () => performance.now() - since > LONGEST_MS,
    async next() {
      await nextTurn();
      since = performance.now();
    },
  };
}
