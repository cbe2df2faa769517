import { type ExecFileException, execFile } from 'node:child_process';

interface Limits {
  timeoutMs?: number;
  /** Of each stream, in bytes; a tool that says more is ended. */
  maxOutput?: number;
  /** For a console tool of Windows, which else writes in the PC's own code page. All its arguments must be the app's own. */
  inUtf8?: boolean;
}

export interface ToolResult {
  /** It ended by itself, and well. */
  ok: boolean;
  stdout: string;
  stderr: string;
  /** Why not. `killed`: it took too long or said too much. Its message holds the whole command line. */
  error?: ExecFileException;
}

const quoted = (word: string) => (word.includes(' ') ? `"${word}"` : word);
const utf8Console = (program: string, args: readonly string[]) => [
  ...['/d', '/s', '/c'],
  `"chcp 65001>nul & ${[program, ...args].map(quoted).join(' ')}"`,
];

/**
 * Runs a tool of the system without a window and waits for what it says. It never throws: a tool that is missing,
 * fails or takes too long answers `ok` false.
 */
export const runTool = (
  program: string,
  args: readonly string[],
  { timeoutMs = 10_000, maxOutput = 8 * 1024 * 1024, inUtf8 = false }: Limits = {},
) =>
  new Promise<ToolResult>(resolve => {
    const options = {
      timeout: timeoutMs,
      maxBuffer: maxOutput,
      killSignal: 'SIGKILL',
      windowsHide: true,
      windowsVerbatimArguments: inUtf8,
    } as const;
    const [file, words] = inUtf8 ? ['cmd', utf8Console(program, args)] : [program, args];
    try {
      execFile(file, words, options, (error, stdout, stderr) =>
        resolve({ ok: error === null, stdout, stderr, ...(error && { error }) }),
      );
    } catch (error) {
      // Where a policy of the PC forbids the program, Windows refuses it at once.
      resolve({ ok: false, stdout: '', stderr: '', error: error as ExecFileException });
    }
  });
export type RunTool = typeof runTool;
