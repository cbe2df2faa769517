/** Tells in one line where the time of a start goes. The clock runs since the process began. */
export function createStartLog(log: (line: string) => void = console.log) {
  const steps: string[] = [];
  let last = 0;

  const sinceStart = () => Math.round(performance.now());

  return {
    /** What ends now took the time since the step before. */
    did(step: string) {
      const now = sinceStart();
      steps.push(`${step} ${now - last}`);
      last = now;
    },
    done: () => log(`[start] up after ${sinceStart()} ms: ${steps.join(', ')}`),
    firstWindow: () => log(`[start] first window drawn after ${sinceStart()} ms`),
  };
}
export type StartLog = ReturnType<typeof createStartLog>;
