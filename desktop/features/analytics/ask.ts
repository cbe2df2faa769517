import { createThread } from '../../lib/thread/index.ts';

type Questions = typeof import('./logs.thread.ts');

/** Asks the logs beside the main thread. */
export type Ask = ReturnType<typeof createThread<Questions>>['run'];

/** Two at a time, since a month is often compared with the one before it. */
export function createAsk() {
  const open = () => createThread<Questions>(new URL('./logs.thread.ts', import.meta.url));
  const threads = [open(), open()] as const;
  let turn = 0;
  const ask: Ask = (name, ...asked) => threads[++turn % 2 ? 0 : 1].run(name, ...asked);
  return { ask, stop: () => Promise.all(threads.map(({ stop }) => stop())) };
}
