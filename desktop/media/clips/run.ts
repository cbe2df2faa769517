import { msg } from '#shared/msg.ts';
import type { Programs } from '../../lib/programs.ts';

const NOT_STARTED = msg("The streaming tools aren't ready yet. Try again in a minute.");

/** What is read out of its words stands in short lines. Those of a file's own texts may be of any length. */
const LINE_KEPT = 1000;

export interface Ffmpeg {
  programs: Pick<Programs, 'run'>;
  /** The path of the program. */
  ffmpeg: () => string;
}

interface Options {
  cwd?: string;
  /** Ends it early; the run then fails with the signal's reason. */
  signal?: AbortSignal;
  /** Each line of its output, and of its log. */
  onLine?(line: string): void;
  onErrorLine?(line: string): void;
  /** How many characters of its last words are kept. */
  keep?: number;
  /** What it reads runs on by itself, and it must keep up. */
  isLive?: boolean;
}

/** Runs FFmpeg to its end. Fails only when it couldn't be started, or was ended early. */
export async function runFfmpeg(
  { programs, ffmpeg }: Ffmpeg,
  args: readonly string[],
  { cwd, signal, onLine, onErrorLine, keep = 4000, isLive = false }: Options = {},
) {
  signal?.throwIfAborted();
  const ended = Promise.withResolvers<{ code: number | null; said: string }>();
  let said = '';
  const running = programs.run(ffmpeg(), args, {
    name: 'ffmpeg',
    cwd,
    isPatient: !isLive,
    onLine,
    onErrorLine(line) {
      onErrorLine?.(line);
      said = `${said}${line.slice(0, LINE_KEPT)}\n`.slice(-keep);
    },
    onEnd({ code, failure }) {
      if (failure === undefined) ended.resolve({ code, said });
      else ended.reject(new Error(NOT_STARTED, { cause: failure }));
    },
  });
  const stop = () => void running.end().then(() => ended.reject(signal?.reason));
  signal?.addEventListener('abort', stop, { once: true });
  try {
    return await ended.promise;
  } finally {
    signal?.removeEventListener('abort', stop);
  }
}

/** Turns the lines of "-progress" into how much of `seconds` is done, from 0 to 1. */
export const progressReader = (seconds: number, onProgress: (done: number) => void) => (line: string) => {
  const microseconds = Number(/^out_time_us=(\d+)/.exec(line)?.[1]);
  if (microseconds >= 0 && seconds > 0) onProgress(Math.min(1, microseconds / 1_000_000 / seconds));
};
