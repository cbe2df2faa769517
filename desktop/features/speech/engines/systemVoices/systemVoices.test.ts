/*
 * Checks speech made by the system's own voices on Mac, on Windows and elsewhere. The first test
 * runs a real program and measures the sound it makes; the others hand in a `run` function that
 * records what it is given and writes the sound file itself, so they need no voice installed. What
 * they watch most closely is that a chat line reaches the speech program as plain data, never as
 * options, speech commands or script.
 */
import { spawnSync } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { newUserData } from '../../../../../test/store.ts';
import { type RunTool, runTool, type ToolResult } from '../../../../lib/runTool.ts';
import { createSystemVoices } from './index.ts';

const SAY = join(import.meta.dirname, '../../../../../test/services/say');
/**
 * A missing program makes `spawnSync` return a null status instead of throwing, so the sound test
 * is skipped there rather than failed.
 */
const hasVoice = spawnSync('espeak-ng', ['--version']).status === 0;

/**
 * Returns the texts a script carries as base64 of UTF-16LE, in the order they stand in it. The
 * Windows test relies on that order: voice, sound file, spoken text.
 */
const decoded = (script: string) =>
  [...script.matchAll(/FromBase64String\('([^']*)'\)/g)].map(([, text]) =>
    Buffer.from(text!, 'base64').toString('utf16le'),
  );
const said = (stdout: string): ToolResult => ({ ok: true, stdout, stderr: '' });
const failed = (fields: object, stderr = ''): ToolResult => ({
  ok: false,
  stdout: '',
  stderr,
  error: Object.assign(new Error('failed'), fields),
});

/** Length in seconds and the loudest sample, of 16-bit sound. */
function measure(wav: Buffer) {
  // The samples start after the four letters of the chunk's name and its four-byte size.
  const data = wav.indexOf('data') + 8;
  let loudest = 0;
  for (let at = data; at + 1 < wav.length; at += 2)
    loudest = Math.max(loudest, Math.abs(wav.readInt16LE(at)));
  // Offset 28 of a WAV header holds the bytes per second: 88200 bytes of samples at 44100 a second
  // last 2 seconds.
  return { seconds: (wav.length - data) / wav.readUInt32LE(28), loudest };
}

test.skipIf(!hasVoice)(
  'speaks with the voices of the system: real sound, as long as its text and as fast as asked',
  async () => {
    const { userData: folder, remove } = newUserData();
    mkdirSync(folder);
    // Temporary files now land in a folder of this test's own, so the check at the end can tell
    // whether any was left behind.
    vi.stubEnv('TMPDIR', folder);
    const voices = createSystemVoices({ platform: 'darwin', run: runTool, say: SAY });
    expect(await voices.listVoices({})).toContainEqual(
      expect.objectContaining({ id: 'en-gb', culture: 'en-GB' }),
    );
    const speak = async (text: string, options = {}) =>
      measure((await voices.synthesize(text, options)).body);
    const [short, long, fast] = await Promise.all([
      speak('Hello chat'),
      speak('Hello chat, this is a much longer line than the other one', { voice: 'en-gb' }),
      speak('Hello chat, this is a much longer line than the other one', { voice: 'en-gb', rate: 10 }),
    ]);
    expect(short.loudest).toBeGreaterThan(3000);
    expect(long.seconds).toBeGreaterThan(2 * short.seconds);
    expect(fast.seconds).toBeLessThan(long.seconds * 0.7);
    await expect(voices.synthesize('hi', { voice: 'nobody' })).rejects.toThrow(/^say failed: /);
    // Holds after the refused voice too: a failed run has to clear up like a good one.
    expect(readdirSync(folder)).toEqual([]);
    vi.unstubAllEnvs();
    remove();
  },
);

test('on a Mac, no viewer gives the voice commands', async () => {
  const runs: { args: readonly string[]; text: string }[] = [];
  const run: RunTool = async (_, args) => {
    const argument = (option: string) => args[args.indexOf(option) + 1]!;
    // The text has to be read during the run, because synthesis removes its files afterwards.
    runs.push({ args, text: readFileSync(argument('-f'), 'utf8') });
    writeFileSync(argument('-o'), 'sound');
    return said('');
  };
  const { synthesize } = createSystemVoices({ platform: 'darwin', run });
  // `[[` opens a command inside text for the Mac's `say`. Three brackets are the hard case:
  // splitting just the first pair would give `[ [[slnc`, which still holds one.
  expect(String((await synthesize('[[[slnc 99999]] hi\0', { rate: 'fast' })).body)).toBe('sound');
  await synthesize('-v x', { rate: -20, voice: 'Ann' });
  // A line that looks like an option may stay as typed, since it travels in a file and not among
  // the arguments.
  expect(runs.map(({ text }) => text)).toEqual(['[ [ [slnc 99999]] hi', '-v x']);
  // A rate that is no number gives 175 and no `-v` without a voice; -20 gives 58, about a third of
  // that.
  expect(runs.map(({ args }) => args.slice(0, 4).join(' '))).toEqual([
    expect.stringMatching(/^-r 175 -o /),
    '-v Ann -r 58',
  ]);
  await expect(synthesize(' \0', {})).rejects.toThrow('empty text');
});

test('on Windows, no character of a text stands in the script', async () => {
  // Reassigned from step to step; `run` looks it up at each call, so one set of voices meets all
  // the answers.
  let answer = (_script: string): ToolResult => said('');
  const run: RunTool = async (_, args) => answer(args.at(-1)!);
  const voices = createSystemVoices({ platform: 'win32', run });
  const scripts: string[] = [];
  answer = script => {
    scripts.push(script);
    writeFileSync(decoded(script).find(text => text.endsWith('.wav'))!, 'sound');
    return said('');
  };
  // PowerShell takes typographic quotes for quotes as well, so doubling the plain ones would not
  // keep this text inside a string.
  const typed = "it’s “$(calc)” '; calc; '";
  await voices.synthesize(typed, { voice: 'Zira', rate: 20 });
  expect(decoded(scripts[0]!)).toMatchObject(['Zira', expect.stringContaining('.wav'), typed]);
  // With the `s` flag the lookahead searches all lines of the script. The rate of 20 is cut to 10,
  // the highest SAPI takes.
  expect(scripts[0]).toMatch(/^(?!.*(calc|Zira|")).*\$synth\.Rate = 10\n/s);

  const speak = () => voices.synthesize('hi', {});
  answer = () => failed({ code: 2 }, ' No such voice. ');
  await expect(speak()).rejects.toThrow(/^SAPI powershell exit 2: No such voice\.$/);
  answer = () => failed({ killed: true, code: null });
  await expect(speak()).rejects.toThrow(/^SAPI powershell timeout after 30000/);

  // Smart App Control: an empty list would leave the streamer to look for the reason.
  answer = script => failed({ code: Number(/^\s*if .*LanguageMode.* exit (\d+)/.exec(script)?.[1]) });
  // The exit code comes from the script's own check of the language mode, so this follows whatever
  // number the script uses.
  await expect(voices.listVoices({})).rejects.toThrow('SAPI powershell is restricted');

  answer = () => failed({ code: 1 });
  expect(await voices.listVoices({})).toEqual([]);
  answer = () => said('\uFEFF{"name":"Zira","culture":"en-US","gender":"Female"}\r\n');
  // Still empty although the answer has changed: the earlier list is kept until a refresh is asked
  // for.
  expect(await voices.listVoices({})).toEqual([]);
  const zira = { id: 'Zira', name: 'Zira', culture: 'en-US', gender: 'Female', age: '' };
  expect([await voices.listVoices({ refresh: true }), await voices.listVoices({})]).toEqual([[zira], [zira]]);
});

test('other systems have none', async () => {
  const voices = createSystemVoices({ platform: 'linux', run: runTool });
  expect([voices.available, await voices.listVoices({})]).toEqual([false, []]);
  await expect(voices.synthesize('hi', {})).rejects.toThrow(
    'Offline voices are only available on Windows and Mac',
  );
});
