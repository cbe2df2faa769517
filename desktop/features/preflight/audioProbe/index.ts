import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut } from '#shared/settings/rules.ts';
import { messageOf } from '../../../lib/messageOf.ts';
import { END_IF_RESTRICTED, RESTRICTED_EXIT } from '../../../lib/restrictedPowerShell.ts';
import { type RunTool, runTool, type ToolResult } from '../../../lib/runTool.ts';
import { parseMacDevices, parseVolumeSettings } from './mac.ts';
import { SOURCE } from './source.ts';

/** What one program plays on a device. */
export interface AudioSession {
  /** Its name, without ".exe". */
  process: string;
  pid: number;
  /** 1 while it plays. */
  state: number;
  volume: number;
  muted: boolean;
}

export interface AudioDevice {
  name: string;
  isDefault: boolean;
  /** From 0 to 1; -1 where it isn't known. */
  volume: number;
  muted: boolean;
  /** None on a Mac. */
  sessions: readonly AudioSession[];
}

interface Deps {
  t: Translate;
  platform?: NodeJS.Platform;
  run?: RunTool;
}

const TIMEOUT_MS = 20_000;
const MAX_OUTPUT = 4 * 1024 * 1024;
const WHY_MAX = 300;
const RECORD = '{"devices"';

const SCRIPT = [
  END_IF_RESTRICTED,
  "$ErrorActionPreference = 'Stop'",
  "$ProgressPreference = 'SilentlyContinue'",
  // PowerShell writes in the PC's own code page otherwise.
  '[Console]::OutputEncoding = [Text.Encoding]::UTF8',
  // Two blanks less at the start of a line are characters that a command line has room for.
  `Add-Type -Language CSharp -TypeDefinition @'\n${SOURCE.replace(/\n\s+/g, '\n')}\n'@`,
  '[SendaroAudio.Probe]::Run()',
].join('\n');

/** The message of an error would hold the whole script. */
const whyNot = ({ stderr, error }: ToolResult) =>
  cut(stderr.trim() || (error?.killed ? 'it took too long' : String(error?.code ?? 'no output')), WHY_MAX);

function parse(text: string, what: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    throw new Error(`${what}: ${messageOf(error)}`);
  }
}

/** The PC's sound devices, and who plays on them. It changes nothing, and fails where the system doesn't tell. */
export function createAudioProbe({ t, platform = process.platform, run = runTool }: Deps) {
  const limits = { timeoutMs: TIMEOUT_MS, maxOutput: MAX_OUTPUT };

  async function onWindows(): Promise<readonly AudioDevice[]> {
    const script = Buffer.from(SCRIPT, 'utf16le').toString('base64');
    const how = ['-NoProfile', '-NonInteractive', '-OutputFormat', 'Text', '-ExecutionPolicy', 'Bypass'];
    const result = await run('powershell.exe', [...how, '-EncodedCommand', script], limits);
    if (result.error?.code === RESTRICTED_EXIT) {
      throw new Error(t("Smart App Control, or a rule of this PC's owner, keeps Sendaro from reading them."));
    }
    // Some PCs print a notice first.
    const start = result.stdout.indexOf(RECORD);
    if (start < 0) throw new Error(whyNot(result));
    const record = parse(result.stdout.slice(start), 'bad audio probe output');
    return (record as { devices: AudioDevice[] }).devices;
  }

  async function onMac(): Promise<readonly AudioDevice[]> {
    const [profile, volume] = await Promise.all([
      run('/usr/sbin/system_profiler', ['SPAudioDataType', '-json'], limits),
      run('/usr/bin/osascript', ['-e', 'get volume settings'], limits),
    ]);
    const failed = [profile, volume].find(({ ok }) => !ok);
    if (failed) throw new Error(whyNot(failed));
    return parseMacDevices(
      parse(profile.stdout, 'bad audio device list'),
      parseVolumeSettings(volume.stdout),
    );
  }

  return async () => {
    if (platform === 'win32') return onWindows();
    if (platform === 'darwin') return onMac();
    throw new Error(t('Windows and Mac only'));
  };
}
