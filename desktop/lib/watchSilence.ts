interface Options {
  limitMs: number;
  tickMs?: number;
  onSilent(quietMs: number): void;
}

/**
 * Tells once when nothing was heard for too long: a dead connection can look open for hours. It counts ticks instead
 * of asking a clock, since a PC that slept or stood still has heard nothing because it didn't listen.
 */
export function watchSilence({ limitMs, tickMs = 1000, onSilent }: Options) {
  let limit = limitMs;
  let quietMs = 0;
  const timer = setInterval(() => {
    quietMs += tickMs;
    if (quietMs < limit) return;
    clearInterval(timer);
    onSilent(quietMs);
  }, tickMs);
  timer.unref();

  return {
    heard() {
      quietMs = 0;
    },
    allow(ms: number) {
      limit = ms;
    },
    limit: () => limit,
    stop: () => clearInterval(timer),
  };
}
