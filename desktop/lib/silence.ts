interface Options {
  /** Asks the other side for a sign of life, again and again until one comes. */
  ask?: () => void;
  askAfterMs?: number;
  dropAfterMs: number;
  drop: (quietMs: number) => void;
  tickMs?: number;
}

/**
 * Notices a connection that died without a word, as it does when the network changes: it can look open for hours. It
 * counts ticks instead of asking a clock, since a PC that slept or stood still has heard nothing because it didn't
 * listen.
 */
export function watchSilence({
  ask = () => {},
  askAfterMs = Number.POSITIVE_INFINITY,
  dropAfterMs,
  drop,
  tickMs = Math.min(1000, askAfterMs, dropAfterMs),
}: Options) {
  let limit = dropAfterMs;
  let quietMs = 0;
  let askAt = askAfterMs;

  const timer = setInterval(() => {
    quietMs += tickMs;
    if (quietMs >= limit) {
      clearInterval(timer);
      drop(quietMs);
    } else if (quietMs >= askAt) {
      askAt += askAfterMs;
      ask();
    }
  }, tickMs);
  timer.unref();

  return {
    heard() {
      quietMs = 0;
      askAt = askAfterMs;
    },
    /** So much silence is fine from now on. */
    allow(ms: number) {
      limit = ms;
    },
    limit: () => limit,
    stop: () => clearInterval(timer),
  };
}
