import { constants, setPriority } from 'node:os';
import type { Readable, Writable } from 'node:stream';
import { orElse } from './guard.ts';
import { messageOf } from './messageOf.ts';
import { createLauncher } from './processes.ts';

interface Job {
  /** What the log calls it. Arguments carry stream keys and never reach a log. */
  name: string;
  cwd?: string;
  /** It may take its time: the game and the program that streams come first. */
  isPatient?: boolean;
  /** Its input stays open, and hears this before it is ended: FFmpeg's "q", or "" for one that reads to the end. */
  farewell?: string;
  /** Takes what it prints, as it is, and ends with that. There is no `onLine` then. */
  output?: Writable;
  /** Each whole line that it prints, and each one of its error output. */
  onLine?(line: string): void;
  onErrorLine?(line: string): void;
  /** Once, after its last line. `failure`: the system's words when it could not be started. */
  onEnd(end: { code: number | null; failure?: string }): void;
}

export interface RunningProgram {
  pid: number | undefined;
  /** Of one with a `farewell`. */
  input?: Writable | null;
  /** Nothing is heard of it from now on, whatever it still says. Answers once it is gone. */
  end(): Promise<void>;
}

/** FFmpeg prints the title of a video whole, and a hostile one has megabytes. */
const LINE_MAX = 16_384;

function eachLine(stream: Readable | null, onLine: (line: string) => void) {
  let rest = '';
  stream?.setEncoding('utf8');
  stream?.on('data', (text: string) => {
    const lines = (rest + text).split(/\r?\n/);
    rest = (lines.pop() ?? '').slice(0, LINE_MAX);
    for (const line of lines) onLine(line.slice(0, LINE_MAX));
  });
  stream?.on('end', () => rest && onLine(rest));
}

/** Programs that run on beside the app and tell how they are doing, such as FFmpeg. None outlives the app. */
export function createPrograms() {
  const launcher = createLauncher();

  function run(program: string, args: readonly string[], job: Job): RunningProgram {
    const { name, cwd, isPatient, farewell, output, onLine, onErrorLine, onEnd } = job;
    let isHeard = true;
    const tell =
      <Words extends unknown[]>(listener?: (...words: Words) => void) =>
      (...words: Words) => {
        if (isHeard) listener?.(...words);
      };
    const ended = tell((end: Parameters<Job['onEnd']>[0]) => {
      isHeard = false;
      onEnd(end);
    });
    const silence = () => {
      isHeard = false;
    };

    try {
      const input = farewell === undefined ? 'ignore' : 'pipe';
      const child = launcher.launch(program, args, { name, cwd, farewell, stdio: [input, 'pipe', 'pipe'] });
      const { pid } = child;
      // Linux has runs from source and tests alone, which would wait for ever on a busy machine.
      if (isPatient && pid && process.platform !== 'linux') {
        orElse(undefined, () => setPriority(pid, constants.priority.PRIORITY_BELOW_NORMAL));
      }
      if (output) child.stdout?.pipe(output);
      else eachLine(child.stdout, tell(onLine));
      eachLine(child.stderr, tell(onErrorLine));
      child.on('error', error => child.pid === undefined && ended({ code: null, failure: error.message }));
      // "exit" may come before its last words.
      child.on('close', code => ended({ code }));
      return {
        pid,
        input: child.stdin,
        end() {
          silence();
          return launcher.stop(child);
        },
      };
    } catch (error) {
      // A virus scanner that holds the program back makes Windows fail at once instead of a moment later.
      queueMicrotask(() => ended({ code: null, failure: messageOf(error) }));
      return { pid: undefined, end: async () => silence() };
    }
  }

  return { run, stopAll: launcher.stopAll };
}
export type Programs = ReturnType<typeof createPrograms>;
