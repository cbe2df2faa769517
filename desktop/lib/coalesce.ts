/**
 * Many calls, one run: the first call of a burst starts the clock, and the run sees all that came since. A wait
 * that depends on the moment is asked for by each burst.
 */
export function coalesce(run: () => void, ms: number | (() => number)) {
  let timer: NodeJS.Timeout | null = null;

  function cancel() {
    if (timer) clearTimeout(timer);
    timer = null;
  }

  return {
    request() {
      timer ??= setTimeout(
        () => {
          timer = null;
          run();
        },
        typeof ms === 'number' ? ms : ms(),
      );
    },
    /** Runs now what was waiting, if anything was. */
    flush() {
      if (!timer) return;
      cancel();
      run();
    },
    cancel,
    pending: () => timer !== null,
  };
}
