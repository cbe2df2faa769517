import { createThread } from '../../lib/thread/index.ts';

type Questions = typeof import('./logs.thread.ts');

/** Asks the logs beside the main thread. */
export type Ask = ReturnType<typeof createThread<Questions>>['run'];

/** Two at a time, since a month is often compared with the one before it. */
export function createAsk({ written }: { written: () => Promise<unknown> }) {
  const open = () => createThread<Questions>(new URL('./logs.thread.ts', import.meta.url));
  const threads = [open(), open()] as const;
  let turn = 0;
  // What came a moment ago stands in them too.
  const ask: Ask = (name, ...asked) => written().then(() => threads[++turn % 2 ? 0 : 1].run(name, ...asked));
  return { ask, stop: () => Promise.all(threads.map(({ stop }) => stop())) };
}
