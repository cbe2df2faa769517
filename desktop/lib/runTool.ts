import { type ExecFileException, execFile } from 'node:child_process';

interface Limits {
  timeoutMs?: number;
  /** Of each stream, in bytes; a tool that says more is ended. */
  maxOutput?: number;
}

export interface ToolResult {
  /** It ended by itself, and well. */
  ok: boolean;
  stdout: string;
  stderr: string;
  /** Why not. `killed`: it took too long or said too much. Its message holds the whole command line. */
  error?: ExecFileException;
}

/**
 * Runs a tool of the system without a window and waits for what it says. It never throws: a tool that is missing,
 * fails or takes too long answers `ok` false.
 */
export const runTool = (
  program: string,
  args: readonly string[],
  { timeoutMs = 10_000, maxOutput = 8 * 1024 * 1024 }: Limits = {},
) =>
  new Promise<ToolResult>(resolve => {
    const options = {
      timeout: timeoutMs,
      maxBuffer: maxOutput,
      killSignal: 'SIGKILL',
      windowsHide: true,
    } as const;
    execFile(program, args, options, (error, stdout, stderr) =>
      resolve({ ok: error === null, stdout, stderr, ...(error && { error }) }),
    );
  });
export type RunTool = typeof runTool;
