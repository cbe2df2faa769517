interface Options {
  /** The first wait in milliseconds. */
  base: number;
  /** Each further wait is so many times as long. */
  factor?: number;
  /** The waits one by one instead; the last one repeats. */
  steps?: readonly number[];
  cap?: number;
  /** The share of a wait by which it may be shorter or longer. 0 gives the exact waits. */
  spread?: number;
  /** No wait is shorter, whatever the spread. */
  floor?: number;
  random?: () => number;
}

/** Growing waits between tries, spread out so that a thousand apps don't return in the same second. */
export function createBackoff({
  base,
  factor = 2,
  steps,
  cap = Number.POSITIVE_INFINITY,
  spread = 0.25,
  floor = 0,
  random = Math.random,
}: Options | (Omit<Options, 'base'> & { steps: readonly number[]; base?: undefined })) {
  let attempt = 0;

  const full = () =>
    Math.min(cap, steps?.length ? steps[Math.min(attempt, steps.length - 1)]! : base! * factor ** attempt);

  return {
    next() {
      const wait = full();
      attempt++;
      return Math.max(floor, Math.round(wait * (1 + spread * (2 * random() - 1))));
    },
    /** How many waits were handed out since the last success. */
    attempt: () => attempt,
    reset() {
      attempt = 0;
    },
  };
}
