import type { Pc } from './findObs.ts';

const DLL = '[DllImport("user32.dll")] public static extern bool';

const SHOW_OBS = [
  '$all = @(Get-Process obs64, obs32 -ErrorAction SilentlyContinue)',
  "if ($all.Count -eq 0) { 'none'; exit }",
  // A second copy shows only its own question whether to run twice.
  '$obs = $all | Where-Object { $_.MainWindowHandle -ne 0 } | Sort-Object StartTime | Select-Object -First 1',
  "if (-not $obs) { 'tray'; exit }",
  '$window = $obs.MainWindowHandle',
  `Add-Type -Namespace SdObs -Name Win -MemberDefinition '${DLL} ShowWindowAsync(IntPtr window, int command); ${DLL} SetForegroundWindow(IntPtr window); ${DLL} IsIconic(IntPtr window);'`,
  'if ([SdObs.Win]::IsIconic($window)) { [void][SdObs.Win]::ShowWindowAsync($window, 9) }',
  // Windows lets only the program in front put another one there.
  'try { [void](New-Object -ComObject WScript.Shell).AppActivate($obs.Id) } catch {}',
  '[void][SdObs.Win]::SetForegroundWindow($window)',
  "'shown'",
].join('; ');

/** Brings an open OBS to the front. "tray": it runs without a window. "none": it isn't open, or nobody can tell. */
export async function showObs({ platform, run }: Pc): Promise<'shown' | 'tray' | 'none'> {
  if (platform !== 'win32') return 'none';
  const script = Buffer.from(SHOW_OBS, 'utf16le').toString('base64');
  const args = ['-NoProfile', '-NonInteractive', '-EncodedCommand', script];
  const { ok, stdout } = await run('powershell.exe', args, { timeoutMs: 10_000 });
  const said = stdout.trim().split(/\s+/).at(-1);
  return ok && (said === 'shown' || said === 'tray') ? said : 'none';
}
