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
