/** Viewers notice, and the upload won't make up for it by itself. */
const LATE_MS = 10_000;
const IN_TIME_MS = 3000;

/** How late a platform gets the stream, from how much of it FFmpeg has sent. */
export function createDelay() {
  let [startedAt, ms, isLate] = [Number.POSITIVE_INFINITY, 0, false];

  return {
    restart() {
      [startedAt, ms, isLate] = [Number.POSITIVE_INFINITY, 0, false];
    },
    /** `sentMs`: the length of what was sent. */
    note(sentMs: number) {
      const now = performance.now();
      // It began when it was least late.
      startedAt = Math.min(startedAt, now - sentMs);
      ms = now - sentMs - startedAt;
      isLate = ms >= (isLate ? IN_TIME_MS : LATE_MS);
    },
    ms: () => ms,
    /** 0 for the few seconds that every line has now and then. */
    worthTelling: () => (isLate ? Math.round(ms) : 0),
  };
}
