/**
 * Merges the streaming and recording events that OBS fires on `window` into one busy flag, and
 * asks once for the present state where `obsstudio` exists.
 */
interface ObsBrowser {
  getStatus?: (answer: (status: { streaming?: boolean; recording?: boolean }) => void) => void;
}
type Output = 'streaming' | 'recording';

/** Follows whether OBS, when it shows this page, has an audience: it streams or records. */
export function watchObs(onChange: (busy: boolean) => void) {
  const running: Record<Output, boolean> = { streaming: false, recording: false };
  // Both flags are kept, so a recording that stops during a stream still reports true.
  const note = (change: Partial<typeof running>) => {
    Object.assign(running, change);
    onChange(running.streaming || running.recording);
  };
  for (const output of ['Streaming', 'Recording']) {
    const name = output.toLowerCase() as Output;
    window.addEventListener(`obs${output}Started`, () => note({ [name]: true }));
    window.addEventListener(`obs${output}Stopped`, () => note({ [name]: false }));
  }
  // Events tell only of changes; this covers an output that already runs.
  const { obsstudio } = globalThis as { obsstudio?: ObsBrowser };
  obsstudio?.getStatus?.(({ streaming = false, recording = false }) => note({ streaming, recording }));
}
