/** One-time timers that end with their owner. */
export function createTimers() {
  const waiting = new Set<NodeJS.Timeout>();

  return {
    /** Answers what cancels it. */
    after(ms: number, run: () => void) {
      const timer = setTimeout(() => {
        waiting.delete(timer);
        run();
      }, ms);
      waiting.add(timer);
      return () => {
        clearTimeout(timer);
        waiting.delete(timer);
      };
    },
    stop() {
      for (const timer of waiting) clearTimeout(timer);
      waiting.clear();
    },
  };
}
export type Timers = ReturnType<typeof createTimers>;
