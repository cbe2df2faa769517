type Questions = typeof import('./logs.thread.ts');

/** Asks the logs beside the main thread. */
export type Ask = <Name extends keyof Questions>(
  name: Name,
  ...asked: Parameters<Questions[Name]>
) => Promise<Awaited<ReturnType<Questions[Name]>>>;
