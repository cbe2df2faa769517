/** One run at a time. Whoever asks during one waits for another after it, which sees what changed meanwhile. */
export function oneAfterAnother(run: () => Promise<void>) {
  let running: Promise<void> | null = null;
  let next: Promise<void> | null = null;

  function start() {
    next = null;
    running = run().finally(() => {
      running = null;
    });
    return running;
  }

  return () => {
    if (running) next ??= running.then(start, start);
    return next ?? start();
  };
}
