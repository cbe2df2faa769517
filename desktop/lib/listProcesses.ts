import { type RunTool, runTool } from './runTool.ts';

interface Options {
  run?: RunTool;
  onWindows?: boolean;
  timeoutMs?: number;
}

/** Windows names the program first: "obs64.exe","4711","Console" ... */
const imageOf = (line: string) => /^"([^"]*)"/.exec(line)?.[1] ?? '';
/** macOS gives the whole path. */
const commandOf = (line: string) => line.trim().split('/').at(-1)!;

/** The programs that run now, in small letters and on Windows with their ".exe". None when the system doesn't tell. */
export async function listProcesses({
  run = runTool,
  onWindows = process.platform === 'win32',
  timeoutMs = 3000,
}: Options = {}): Promise<ReadonlySet<string>> {
  const { ok, stdout } = onWindows
    ? await run('tasklist', ['/FO', 'CSV', '/NH'], { timeoutMs, inUtf8: true })
    : await run('ps', ['-A', '-o', 'comm='], { timeoutMs });
  const names = ok ? stdout.split('\n').map(onWindows ? imageOf : commandOf) : [];
  return new Set(names.filter(Boolean).map(name => name.toLowerCase()));
}
