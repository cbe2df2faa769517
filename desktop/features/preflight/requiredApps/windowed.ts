import type { WindowedProgram } from '#shared/contract/preflight.ts';
import type { RunTool } from '../../../lib/runTool.ts';

const LIMITS = { timeoutMs: 10_000, maxOutput: 4 * 1024 * 1024 };

const SAY_WINDOWS = [
  // PowerShell writes in the PC's own code page otherwise.
  '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
  'Get-Process | Where-Object { $_.MainWindowTitle } | ForEach-Object { $_.ProcessName + [char]9 + $_.MainWindowTitle }',
].join('; ');

const BUNDLE = /^(\/.*\/([^/]+)\.app)\/Contents\/MacOS\/([^/]+)$/;
/** Parts of macOS, and helpers inside another app. */
const HIDDEN = /^\/System\/|\/Library\/(?:Core|Private)|\.app\/.*\.app$/;
const HELPER = /helper|agent|daemon|service|extension/i;

/** Each program once, by name. */
function listed(programs: WindowedProgram[]) {
  const first = new Map<string, WindowedProgram>();
  for (const program of programs) {
    const key = program.exe.toLowerCase();
    if (!first.has(key)) first.set(key, program);
  }
  return [...first.values()].sort((a, b) => a.exe.localeCompare(b.exe));
}

const windowsPrograms = (text: string) =>
  text.split(/\r?\n/).flatMap(line => {
    const [name = '', ...title] = line.split('\t');
    return name.trim() ? { exe: `${name.trim()}.exe`, title: title.join('\t').trim() } : [];
  });

const macPrograms = (text: string) =>
  text.split('\n').flatMap(line => {
    const [, path = '', title = '', exe = ''] = BUNDLE.exec(line.trim()) ?? [];
    return !path || HIDDEN.test(path) || HELPER.test(exe) ? [] : { exe, title, path };
  });

/** The programs that have a window now; none where the system doesn't tell. */
export async function listWindowed(platform: NodeJS.Platform, run: RunTool): Promise<WindowedProgram[]> {
  if (platform === 'win32') {
    const args = ['-NoProfile', '-NonInteractive', '-Command', SAY_WINDOWS];
    return listed(windowsPrograms((await run('powershell.exe', args, LIMITS)).stdout));
  }
  if (platform !== 'darwin') return [];
  // It takes none of macOS's permissions. Other users' programs are none that the streamer starts.
  return listed(macPrograms((await run('/bin/ps', ['-x', '-o', 'comm='], LIMITS)).stdout));
}
