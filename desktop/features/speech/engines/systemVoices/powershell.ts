import { cut, isList, own, toText } from '#shared/settings/rules.ts';
import { END_IF_RESTRICTED, RESTRICTED_EXIT } from '../../../../lib/restrictedPowerShell.ts';
import type { RunTool } from '../../../../lib/runTool.ts';
import type { SystemSpeech } from './index.ts';

const SPEAK_MS = 30_000;
const LIST_MS = 10_000;
const LONGEST = 4000;

const clean = (text: string) => cut(text.replaceAll('\0', ''), LONGEST);

/**
 * A text as PowerShell reads it without a single character of it in the script: it takes typographic quotes for
 * quotes as well, and phones put those into chat.
 */
const psString = (text: string) =>
  `[Text.Encoding]::Unicode.GetString([Convert]::FromBase64String('${Buffer.from(clean(text), 'utf16le').toString('base64')}'))`;

/** No double quotes in here: the whole script is one argument of the command line. */
const withSynthesizer = (steps: string) => `
${END_IF_RESTRICTED}
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = [Text.Encoding]::UTF8
Add-Type -AssemblyName System.Speech
$synth = New-Object System.Speech.Synthesis.SpeechSynthesizer
try {
${steps}
} finally { $synth.Dispose() }`;

const LIST = withSynthesizer(`
$voices = $synth.GetInstalledVoices() | Where-Object { $_.Enabled } | ForEach-Object {
  $info = $_.VoiceInfo
  [pscustomobject]@{
    name = $info.Name; culture = $info.Culture.Name; gender = [string]$info.Gender; age = [string]$info.Age
  }
}
ConvertTo-Json -Compress -InputObject @($voices)`);

/** Told beside the voice, as "plainError" has it: the list would only be empty, and the streamer look for the reason. */
export class RestrictedError extends Error {
  override message = 'SAPI powershell is restricted';
}

/** Windows' own voices, through one short run of PowerShell a clip. */
export function createPowerShell(runTool: RunTool): SystemSpeech {
  async function run(script: string, timeoutMs: number) {
    const args = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', script];
    const { stdout, stderr, error } = await runTool('powershell.exe', args, { timeoutMs });
    if (!error) return stdout;
    if (error.killed) throw new Error(`SAPI powershell timeout after ${timeoutMs}ms`);
    if (error.code === RESTRICTED_EXIT) throw new RestrictedError();
    // A program that can't be started has a word for it in place of a number.
    if (typeof error.code !== 'number') throw new Error(`SAPI powershell: ${error.code}`);
    throw new Error(`SAPI powershell exit ${error.code}: ${cut(stderr.trim(), 400)}`);
  }

  return {
    async listVoices() {
      const printed = (await run(LIST, LIST_MS)).trim();
      const found: unknown = printed ? JSON.parse(printed) : [];
      return (isList(found) ? found : [found]).map(voice => {
        const [name, culture, gender, age] = ['name', 'culture', 'gender', 'age'].map(field =>
          toText(own(voice, field)),
        ) as [string, string, string, string];
        return { id: name, name, culture, gender, age };
      });
    },
    clean: text => clean(text).trim(),
    async speak(text, { voice, rate }, path) {
      const select = voice
        ? `try { $synth.SelectVoice(${psString(voice)}) }
catch { [Console]::Error.WriteLine($_.Exception.Message); exit 2 }`
        : '';
      const script = withSynthesizer(`${select}
$synth.Rate = ${rate}
$synth.SetOutputToWaveFile(${psString(path)})
$synth.Speak(${psString(text)})`);
      await run(script, SPEAK_MS);
    },
  };
}
