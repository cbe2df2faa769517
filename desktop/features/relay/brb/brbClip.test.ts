/*
 * Drives the clip maker, and the memory of OBS's last output, with files in a temporary folder and
 * a stubbed FFmpeg. In the first two tests the stub ends each run with an exit code in a
 * microtask, so a test steers a job through that code and the output, then reads `status()`. Saved
 * clips land in a plain `relay` object, so what one job saves is what the next `refresh()` judges.
 */
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { type OutputFormat, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { t } from '../../../../src/i18n/node.ts';
import { until } from '../../../../test/until.ts';
import { createLastOutput } from '../obs/lastOutput.ts';
import { createBrbClip } from './brbClip.ts';

const folder = mkdtempSync(join(tmpdir(), 'brb-clip-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a clip that can’t be made anew is not tried with every saved setting', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const [file, source] = [join(folder, 'brb-1.mp4'), join(folder, 'brb-source-1.mp4')];
  for (const path of [file, source]) writeFileSync(path, '');
  let output: OutputFormat = { ...USUAL_OUTPUT, fps: 60 };
  let tries = 0;
  let code = 1;
  // Older settings don't say what it was made for.
  const brb = { file, source, name: 'Back soon', at: 1, made: undefined as OutputFormat | undefined };
  const relay = { brb, destinations: [] };
  const clip = createBrbClip({
    tools: {
      ffmpeg: () => 'ffmpeg',
      programs: {
        run(_program, _args, { onErrorLine, onEnd }) {
          tries++;
          if (code === 0) onErrorLine?.('  Stream #0:0: Video: h264');
          queueMicrotask(() => onEnd({ code }));
          return { pid: 1, end: async () => {} };
        },
      },
    },
    folder,
    store: { relay: relay as never, setRelayBrb: brb => void Object.assign(relay, { brb }) },
    obsOutput: () => output,
    playing: () => [],
    isOnAir: () => false,
    t,
    onProgress() {},
    onChange() {},
  });
  clip.refresh();
  await until(() => clip.status().job?.state === 'error');
  // The failure is less than ten minutes old and was for this same output, so no second run starts
  // and the error stays.
  clip.refresh();
  expect([clip.status().job?.state, tries]).toEqual(['error', 1]);

  // With another sample rate the output no longer fits the one that failed, so the wait of ten
  // minutes doesn't apply.
  output = { ...output, sampleRate: 44_100 };
  clip.refresh();
  await until(() => tries === 2 && clip.status().job?.state === 'error');

  // Another clip may well fit where this one failed.
  const picked = join(folder, 'other.mp4');
  writeFileSync(picked, '');
  code = 0;
  clip.use(picked);
  await until(() => relay.brb.name === 'other.mp4' && clip.status().job === null);
  // Makes the new clip stale again. The success before cleared the note of the failure, so the
  // next refresh converts at once.
  relay.brb.made = USUAL_OUTPUT;
  clip.refresh();
  expect(clip.status().job?.state).toBe('converting');
  await clip.stop();
});

test('a platform that takes less than the clip has gets another one, once', async () => {
  const [file, source] = [join(folder, 'brb-3.mp4'), join(folder, 'brb-source-3.mp4')];
  for (const path of [file, source]) writeFileSync(path, '');
  const made = { ...USUAL_OUTPUT, fps: 60 };
  const relay = { brb: { file, source, name: 'Back soon', at: 1, made }, destinations: [] as object[] };
  const bitrates: (string | undefined)[] = [];
  let isOnAir = false;
  const clip = createBrbClip({
    tools: {
      ffmpeg: () => 'ffmpeg',
      programs: {
        run(_program, args, { onErrorLine, onEnd }) {
          if (args.includes('-b:v')) bitrates.push(args[args.indexOf('-b:v') + 1]);
          onErrorLine?.('  Stream #0:0: Video: h264');
          queueMicrotask(() => onEnd({ code: 0 }));
          return { pid: 1, end: async () => {} };
        },
      },
    },
    folder,
    store: { relay: relay as never, setRelayBrb: brb => void Object.assign(relay, { brb }) },
    // OBS's output is what the clip was made for, so it is never stale here: only a platform's
    // lower ceiling can call for another.
    obsOutput: () => made,
    playing: () => [file],
    isOnAir: () => isOnAir,
    t,
    onProgress() {},
    onChange() {},
  });
  const told = [];
  for (const platform of ['youtube', 'twitch', 'kick']) {
    relay.destinations.push({ platform, feed: 'main' });
    // On air, a clip that is merely too much for a platform waits, since making one would take the
    // PC's power from the stream.
    isOnAir = true;
    clip.refresh();
    expect(clip.status().job).toBe(null);
    isOnAir = false;
    clip.refresh();
    told.push([platform, clip.status().job?.state]);
    // Until then it still takes the stream's place.
    expect(clip.protection().main?.file).toBe(relay.brb.file);
    await until(() => clip.status().job === null);
    // The stub writes no clip, so the saved path is filled here. Otherwise `protection()` would
    // find no file in the next round.
    writeFileSync(relay.brb.file, '');
  }
  // Twitch's ceiling is below what the clip has. The new clip is saved with that ceiling, and Kick
  // asks for nothing lower.
  expect(told).toEqual([
    ['youtube', undefined],
    ['twitch', 'converting'],
    ['kick', undefined],
  ]);
  expect(bitrates).toEqual(['5840k']);
});

test('until OBS has told, its picture is as it was, and its sound the usual one', async () => {
  const file = join(folder, 'obs-output.json');
  const told = { width: 1280, height: 720, fps: 60, sampleRate: 44_100, channelCount: 1 };
  const last = createLastOutput({ file, known: () => told });
  await last.remember();
  expect(last.get()).toEqual(told);
  // From the file come only size and frame rate: its 44,100 Hz and single channel give way to the
  // usual sound.
  const before = { ...USUAL_OUTPUT, width: 1280, height: 720, fps: 60 };
  expect(createLastOutput({ file, known: () => null }).get()).toEqual(before);
  writeFileSync(file, '{"width":"wide"}');
  expect(createLastOutput({ file, known: () => null }).get()).toEqual(USUAL_OUTPUT);
});

test('what makes room for clips leaves the next one alone, which begins meanwhile', async () => {
  // `use()` names its clip after the time, so this makes it `brb-2.mp4`, the very path of `next`.
  vi.spyOn(Date, 'now').mockReturnValue(2);
  const [picked, next, old] = ['picked.mp4', 'brb-2.mp4', 'brb-1.mp4'].map(name => join(folder, name));
  for (const path of [picked!, next!, old!]) writeFileSync(path, '');
  const clip = createBrbClip({
    tools: { ffmpeg: () => 'ffmpeg', programs: { run: () => ({ pid: 1, end: async () => {} }) } },
    folder,
    store: { relay: { brb: null, destinations: [] } as never, setRelayBrb() {} },
    obsOutput: () => null,
    playing: () => [],
    isOnAir: () => false,
    t,
    onProgress() {},
    onChange() {},
  });
  // `cleanUp()` first waits for the folder's listing. `use()` runs in that gap, and the needed
  // files are worked out only afterwards, so the job's own file is spared.
  const cleaned = clip.cleanUp();
  clip.use(picked!);
  await cleaned;
  expect([next!, old!].map(path => existsSync(path))).toEqual([true, false]);
  await clip.stop();
});
