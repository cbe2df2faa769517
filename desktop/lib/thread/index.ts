import { basename } from 'node:path';
import { Worker } from 'node:worker_threads';
import { verbatim } from '#shared/msg.ts';
import type { Answer, Call } from './inside.thread.ts';

/** A thread takes a moment to start, and some megabytes while it waits. */
const KEPT_MS = 30_000;

// biome-ignore lint/suspicious/noExplicitAny: of any kind
type Functions = Record<string, (...args: any[]) => unknown>;
type Answered<F extends Functions, Name extends keyof F> = Awaited<ReturnType<F[Name]>>;
type Piece<T> = T extends AsyncIterable<infer One> | Iterable<infer One> ? One : never;

/** The build lays every module that runs in a thread beside this one. */
function fileOf(module: URL) {
  if (import.meta.filename.endsWith('.ts')) return module;
  const built = new URL(`./${basename(module.pathname, '.ts')}.js`, import.meta.url);
  // Threads can't look into Electron's archive: the installer lays their code beside it, under this name.
  return new URL(built.href.replace('/app.asar/', '/app.asar.unpacked/'));
}

function start(module: URL, onEnd: () => void) {
  const waiting = new Map<number, PromiseWithResolvers<{ value?: unknown; done?: boolean }>>();
  const worker = new Worker(fileOf(new URL('./inside.thread.ts', import.meta.url)), {
    workerData: fileOf(module).href,
  });
  let ended = false;
  let lastId = 0;

  function end(error: unknown) {
    if (ended) return;
    ended = true;
    onEnd();
    for (const { reject } of waiting.values()) reject(error);
    waiting.clear();
  }
  worker.on('error', end);
  worker.on('exit', () => end(new Error(verbatim('The thread has ended.'))));
  worker.on('message', ({ id, ...answer }: Answer & { id: number }) => {
    const asked = waiting.get(id);
    waiting.delete(id);
    if (!('error' in answer)) return asked?.resolve(answer);
    const { error, code } = answer;
    asked?.reject(code === undefined ? error : Object.assign(Object(error), { code }));
  });

  return {
    /** A process may end while nothing is asked. */
    ref: () => worker.ref(),
    unref: () => worker.unref(),
    end: () => worker.terminate(),
    async ask(call: Call) {
      if (ended) throw new Error(verbatim('The thread has ended.'));
      const id = ++lastId;
      worker.postMessage({ id, ...call });
      const asked = Promise.withResolvers<{ value?: unknown; done?: boolean }>();
      waiting.set(id, asked);
      return { id, ...(await asked.promise) };
    },
  };
}

/**
 * Runs the functions of a module in a thread of its own, so that long work holds up no chat line. What goes in and what
 * comes back is copied, and errors arrive as if they had been thrown here.
 */
export function createThread<F extends Functions>(module: URL) {
  let thread: ReturnType<typeof start> | null = null;
  let busy = 0;
  let idle: NodeJS.Timeout | undefined;

  async function stop() {
    clearTimeout(idle);
    const ending = thread;
    // It takes a moment to end, and would fail whoever asks meanwhile.
    thread = null;
    await ending?.end();
  }
  function enter() {
    clearTimeout(idle);
    busy += 1;
    const current =
      thread ??
      start(module, () => {
        if (thread === current) thread = null;
      });
    thread = current;
    current.ref();
    return current;
  }
  function leave() {
    busy -= 1;
    if (busy > 0) return;
    thread?.unref();
    idle = setTimeout(stop, KEPT_MS).unref();
  }

  return {
    async run<Name extends keyof F & string>(name: Name, ...args: Parameters<F[Name]>) {
      const { ask } = enter();
      try {
        return (await ask({ name, args })).value as Answered<F, Name>;
      } finally {
        leave();
      }
    },

    /** For a generator: it works on its next piece when that is asked for, and ends when nobody wants more. */
    async *pieces<Name extends keyof F & string>(name: Name, ...args: Parameters<F[Name]>) {
      const { ask } = enter();
      let from = 0;
      try {
        from = (await ask({ name, args, inPieces: true })).id;
        for (;;) {
          const { value, done } = await ask({ from });
          if (done) return;
          yield value as Piece<Answered<F, Name>>;
        }
      } finally {
        ask({ from, end: true }).catch(() => {});
        leave();
      }
    },

    /** What still runs fails; the next call starts the thread anew. */
    stop,
  };
}
