/*
 * Tests the audio probe without asking the real system: createAudioProbe gets a fake run that
 * answers with prepared output, for Windows and then for a Mac. The last test compiles the C#
 * source for real and runs its two JSON helpers, where a compiler is at hand. In the first two
 * tests the fake reads a variable at each call, so one probe can be asked again with another
 * answer.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ToolResult } from '../../../lib/runTool.ts';
import { createAudioProbe } from './index.ts';
import { SOURCE } from './source.ts';

const t = (text: string) => text;
const said = (stdout: string): ToolResult => ({ ok: true, stdout, stderr: '' });

test('reads what PowerShell prints, behind any notice, and says briefly why there is nothing', async () => {
  const device = { name: 'Lautsprecher "A"', isDefault: true, volume: 0.5, muted: false, sessions: [] };
  // The probe skips to the first {"devices", so the notice before it must not reach JSON.parse.
  // JSON.stringify writes no blanks, which that search relies on.
  let answer = said(`Notice\r\n${JSON.stringify({ devices: [device] })}\r\n`);
  let asked: readonly string[] = [];
  const probe = createAudioProbe({
    t,
    platform: 'win32',
    async run(program, args) {
      asked = [program, ...args];
      return answer;
    },
  });
  expect(await probe()).toEqual([device]);
  // Windows takes no longer command line.
  expect(asked.join(' ').length).toBeLessThan(32_767);
  // The encoded script is the last argument, as base64 over UTF-16LE. The pattern then checks that
  // the closing '@ stands at the very start of a line, without which PowerShell wouldn't end the
  // string.
  const script = Buffer.from(asked.at(-1)!, 'base64').toString('utf16le');
  expect(script).toMatch(/-TypeDefinition @'\n[\s\S]+\n'@\n\[SendaroAudio\.Probe\]::Run\(\)$/);

  // Its message repeats the whole command, as a real one would, so the probe must go by killed and
  // not by the message.
  const late = Object.assign(new Error(`Command failed: ${asked.join(' ')}`), { killed: true });
  // Pairs of an answer and a part of the message it must lead to. Exit code 77 has to equal
  // RESTRICTED_EXIT, or the probe would just say "77".
  const failures: [ToolResult, string][] = [
    [{ ok: false, stdout: '', stderr: ' Add-Type : broken\n' }, 'Add-Type : broken'],
    [{ ok: false, stdout: '', stderr: '', error: late }, 'it took too long'],
    [said('{"devices":['), 'bad audio probe output'],
    [
      { ok: false, stdout: '', stderr: '', error: Object.assign(new Error('failed'), { code: 77 }) },
      'Smart App Control',
    ],
  ];
  for (const [result, why] of failures) {
    answer = result;
    await expect(probe()).rejects.toThrow(why);
  }
});

test('reads the devices of a Mac, of which only the default one tells its volume', async () => {
  const output = (name: string, more: object = {}) => ({ _name: name, coreaudio_device_output: 2, ...more });
  const usual = { coreaudio_default_audio_output_device: 'spaudio_yes' };
  const items = [
    output('Headphones'),
    { _name: 'Mic', coreaudio_device_input: 1 },
    output('Speakers', usual),
  ];
  let volume = 'output volume:44, input volume:50, alert volume:100, output muted:true';
  const probe = createAudioProbe({
    t,
    platform: 'darwin',
    run: async program =>
      said(program.endsWith('osascript') ? volume : JSON.stringify({ SPAudioDataType: [{ _items: items }] })),
  });
  // The microphone has no coreaudio_device_output and is left out, so the two outputs come back in
  // their listed order.
  const [headphones, speakers] = await probe();
  expect(headphones).toMatchObject({ name: 'Headphones', isDefault: false, volume: -1, muted: false });
  expect(speakers).toMatchObject({ name: 'Speakers', isDefault: true, volume: 0.44, muted: true });
  volume = 'output volume:missing value, input volume:50, output muted:missing value';
  expect((await probe())[1]).toMatchObject({ volume: -1, muted: false });
});

/**
 * Without mcs, spawnSync doesn't throw but gives a null status, so the test is skipped.
 */
const canCompile = spawnSync('mcs', ['--version']).status === 0;

// What it asks of Windows itself runs only there.
test.skipIf(!canCompile)('compiles as C# 5, and writes JSON on a German PC too', () => {
  const folder = mkdtempSync(join(tmpdir(), 'probe-'));
  try {
    const [source, main, program] = ['probe.cs', 'main.cs', 'probe.exe'].map(name => join(folder, name));
    writeFileSync(source!, SOURCE);
    writeFileSync(
      main!,
      `class Program { static void Main() {
        System.Threading.Thread.CurrentThread.CurrentCulture = new System.Globalization.CultureInfo("de-DE");
        System.Console.Write("[" + SendaroAudio.Probe.Quote("a \\"b\\" \\\\ \\a") + "," + SendaroAudio.Probe.Number(0.1234f) + "]");
      } }`,
    );
    const built = spawnSync('mcs', ['-langversion:5', `-out:${program}`, source!, main!], {
      encoding: 'utf8',
    });
    expect(built.stderr).toBe('');
    const { stdout } = spawnSync('mono', [program!], { encoding: 'utf8' });
    expect(JSON.parse(stdout)).toEqual(['a "b" \\ \u0007', 0.123]);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
});
