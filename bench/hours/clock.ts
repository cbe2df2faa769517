/** From now on, time passes so many times as fast here. What is asked of the network takes as long as before. */
export function hurry(factor: number, from: number) {
  const { now } = Date;
  const since = performance.now.bind(performance);
  const quick = <Start extends typeof setTimeout | typeof setInterval>(start: Start) =>
    Object.assign(
      (run: () => void, ms = 0, ...rest: []) => start(run, ms / factor, ...rest),
      // Holds the version that promises.
      start,
    ) as unknown as Start;

  globalThis.Date = class extends Date {
    constructor(...parts: []) {
      super(...(parts.length > 0 ? parts : ([Date.now()] as unknown as [])));
    }
    static override now = () => Math.round(from + (now() - from) * factor);
  } as DateConstructor;
  performance.now = () => since() * factor;
  globalThis.setTimeout = quick(setTimeout);
  globalThis.setInterval = quick(setInterval);
}
