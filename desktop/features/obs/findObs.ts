import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { win32 } from 'node:path';
import type { RunTool } from '../../lib/runTool.ts';

/** What it takes to look around on this PC. */
export interface Pc {
  platform: NodeJS.Platform;
  run: RunTool;
}

const TIMEOUT_MS = 8000;

const SAY_PATH = [
  '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
  '$mine = (Get-Process -Id $PID).SessionId',
  '(Get-Process obs64, obs32 -ErrorAction SilentlyContinue | Where-Object SessionId -eq $mine | Select-Object -First 1).Path',
].join('; ');
const MAC_APP = /^(\/.*\.app)\/Contents\/MacOS\/OBS$/m;

/**
 * Where the streamer's OBS lies that runs now, wherever it was put. Empty when that can't be told. What it names is
 * started later: it must be no program of another user of this PC.
 */
export async function runningObs({ platform, run }: Pc): Promise<string> {
  if (platform === 'darwin') {
    const { stdout } = await run('/bin/ps', ['-x', '-o', 'comm='], { timeoutMs: TIMEOUT_MS });
    return MAC_APP.exec(stdout)?.[1] ?? '';
  }
  if (platform !== 'win32') return '';
  const args = ['-NoProfile', '-NonInteractive', '-Command', SAY_PATH];
  const { ok, stdout } = await run('powershell.exe', args, { timeoutMs: TIMEOUT_MS });
  return ok ? stdout.trim() : '';
}

async function registered(run: RunTool) {
  const args = ['query', String.raw`HKLM\SOFTWARE\OBS Studio`, '/ve'];
  const { stdout } = await run('reg', args, { timeoutMs: 5000, inUtf8: true });
  return /REG_SZ\s+(.+?)\s*$/m.exec(stdout)?.[1];
}

/** Where OBS is installed; empty when it isn't. */
export async function installedObs(
  { platform, run }: Pc,
  exists: (path: string) => boolean = existsSync,
): Promise<string> {
  if (platform === 'darwin') {
    return ['/Applications/OBS.app', `${homedir()}/Applications/OBS.app`].find(exists) ?? '';
  }
  if (platform !== 'win32') return '';
  const program = String.raw`bin\64bit\obs64.exe`;
  const { ProgramFiles, 'ProgramFiles(x86)': older } = process.env;
  const places = [ProgramFiles, older, String.raw`C:\Program Files`].flatMap(folder =>
    folder
      ? [win32.join(folder, 'obs-studio'), win32.join(folder, String.raw`Steam\steamapps\common\OBS Studio`)]
      : [],
  );
  return (
    [await registered(run), ...places]
      .flatMap(folder => (folder ? [win32.join(folder, program)] : []))
      .find(exists) ?? ''
  );
}
