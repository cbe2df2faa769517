import { guard } from './guard.ts';

/** Runs steps one after the other, in the order in which they came. One that fails costs the next one nothing. */
export function createLine() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(step: () => Promise<T>): Promise<T> => {
    const turn = last.then(step, step);
    last = turn;
    // Whoever asked for it hears of its failure.
    turn.catch(() => {});
    return turn;
  };
}

/** The same for work that nobody waits for: a failure is logged. */
export function createJobs(area: string) {
  const inTurn = createLine();
  return {
    /** Ends with the job. */
    add: (what: string, job: () => unknown) => inTurn(async () => guard(area, what, async () => job())),
    /** Ends with all that was asked for so far. */
    idle: () => inTurn(async () => {}),
  };
}
export type Jobs = ReturnType<typeof createJobs>;
