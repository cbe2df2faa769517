interface Options {
  /** The first wait in milliseconds; each further one is twice as long. */
  base: number;
  cap: number;
  /** No wait is shorter, whatever the jitter. */
  floor?: number;
  random?: () => number;
}

/** Growing waits between tries, spread out so that a thousand apps don't return in the same second. */
export function createBackoff({ base, cap, floor = 0, random = Math.random }: Options) {
  let attempt = 0;

  return {
    next() {
      const full = Math.min(cap, base * 2 ** attempt);
      attempt++;
      return Math.max(floor, Math.round(full / 2 + (full / 2) * random()));
    },
    attempt: () => attempt,
    reset() {
      attempt = 0;
    },
  };
}
export type Backoff = ReturnType<typeof createBackoff>;
