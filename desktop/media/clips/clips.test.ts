/*
 * Checks how a video or picture becomes a clip, first on plain values and then on real files. The
 * bit rates, the match of two formats and the reading of FFmpeg's words need no program. The rest
 * runs where canStream holds: beforeAll makes the sources once in a temporary folder, makeClip
 * converts them there, and the result is read back through runFfmpeg and parseProbe. The programs
 * must be stopped before the folder is removed.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { fitsOutput, type OutputFormat, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { canStream, FFMPEG } from '../../../test/services/streamer.ts';
import { createPrograms } from '../../lib/programs.ts';
import { convertArgs, makeClip, parseProbe, runFfmpeg } from './index.ts';

// The wished rate is width × height × frames × 0.08 / 1000: 4977 for 1920 × 1080 at 30. For 1280 ×
// 720 at 30 it is 2212, which the floor lifts to 2500; 1920 × 1080 at 60 wishes 9953 and meets the
// ceiling of 9000. A limit of 6000 leaves 5840 after 160 for sound, which cuts the 60 frame case
// but not the 30 frame one.
test.each([
  [1920, 1080, 30, '4977k'],
  [1280, 720, 30, '2500k'],
  [1280, 720, 60, '4424k'],
  [1920, 1080, 60, '9000k'],
  [1920, 1080, 60, '5840k', 6000],
  [1920, 1080, 30, '4977k', 6000],
])('%i × %i at %i frames gets %s', (width, height, fps, kbps, mostKbps = 0) => {
  const target = { ...USUAL_OUTPUT, width, height, fps };
  const args = convertArgs({
    input: 'in',
    output: 'out',
    target,
    mostKbps: mostKbps || null,
    hasAudio: true,
  });
  expect(args[args.indexOf('-b:v') + 1]).toBe(kbps);
});

test('a clip for 29.97 frames serves an output of 30, and no other size or sound', () => {
  expect(fitsOutput({ ...USUAL_OUTPUT, fps: 29.97 }, USUAL_OUTPUT)).toBe(true);
  expect(fitsOutput({ ...USUAL_OUTPUT, sampleRate: 44_100 }, USUAL_OUTPUT)).toBe(false);
  expect(fitsOutput(null, USUAL_OUTPUT)).toBe(false);
});

test('the cover of a song is no picture', () => {
  const said = `Duration: 00:03:02.50, start: 0.0
  Stream #0:0: Audio: mp3, 44100 Hz, stereo, fltp
  Stream #0:1: Video: mjpeg, yuvj420p, 500x500, 90k tbr (attached pic)`;
  expect(parseProbe(said)).toEqual({ hasVideo: false, hasAudio: true, seconds: 182.5 });
});

// The patterns allow nothing but spaces before their word on a line. Here "title" comes first, so
// the 90 hours and the h264 stream are passed over.
test('the title of a video says nothing of the video', () => {
  const said = `Input #0, mp3, from 'song.mp3':
    title           : Duration: 90:00:00.00 Stream #0:0: Video: h264
  Duration: 00:00:02.00, start: 0.0`;
  expect(parseProbe(said)).toEqual({ hasVideo: false, hasAudio: false, seconds: 2 });
});

describe.skipIf(!canStream)('with FFmpeg', () => {
  let folder: string;
  const programs = createPrograms();
  const tools = { programs, ffmpeg: () => FFMPEG };
  const target: OutputFormat = { width: 320, height: 180, fps: 15, sampleRate: 44_100, channelCount: 1 };
  const at = (name: string) => join(folder, name);
  const make = (name: string, ...source: string[]) =>
    execFileSync('ffmpeg', ['-v', 'error', ...source, at(name)]);
  // The output is the same clip.mp4 at every call, so a clip must be looked at before the next
  // conversion begins.
  const convert = (name: string, signal?: AbortSignal, onProgress = (_done: number) => {}) =>
    makeClip(tools, { input: at(name), output: at('clip.mp4'), target, signal, onProgress });

  beforeAll(() => {
    folder = mkdtempSync(join(tmpdir(), 'clips-'));
    make('tall.png', '-f', 'lavfi', '-i', 'color=red:s=90x160', '-frames:v', '1');
    make('still.gif', '-f', 'lavfi', '-i', 'color=red:s=90x160', '-frames:v', '1');
    make('sound.mp3', '-f', 'lavfi', '-i', 'sine=d=1');
    make('video.mp4', '-f', 'lavfi', '-i', 'testsrc=d=2:s=640x360', '-f', 'lavfi', '-i', 'sine=d=2');
    // 240 × 180 with pixels 4/3 wide is shown as 16:9 and so fills 320 × 180. It has no sound,
    // which makes convertArgs add silence.
    make('camcorder.mp4', '-f', 'lavfi', '-i', 'testsrc=d=2:s=240x180,setsar=4/3');
    // Looking through it as one line would hold up all chat for minutes.
    const title = String.raw`Stream \#0:0: Video:${'\v'}`.repeat(40_000);
    writeFileSync(at('title.txt'), `;FFMETADATA1\ntitle=${title}(attached pic)\n`);
    make('titled.mp4', '-i', at('video.mp4'), '-i', at('title.txt'), '-map_metadata', '1', '-c', 'copy');
    writeFileSync(at('list.mp4'), "ffconcat version 1.0\nfile 'video.mp4'\n");
    writeFileSync(at('broken.mp4'), 'no video');
    writeFileSync(at('broken.png'), 'no picture');
  });
  afterAll(async () => {
    await programs.stopAll();
    rmSync(folder, { recursive: true });
  });

  test('a picture and a video become clips that can take the stream’s place', async () => {
    for (const [name, seconds] of [
      ['tall.png', 10],
      ['still.gif', 10],
      ['video.mp4', 2],
      ['titled.mp4', 2],
      ['camcorder.mp4', 2],
    ] as const) {
      let last = 0;
      await convert(name, undefined, done => {
        last = done;
      });
      // With no output named FFmpeg ends in an error, yet runFfmpeg still resolves with what was
      // said.
      const { said } = await runFfmpeg(tools, ['-i', at('clip.mp4')]);
      expect(said).toMatch(/Video: h264.*320x180 \[SAR 1:1.* 15 fps/);
      expect(said).toMatch(/Audio: aac.*44100 Hz, mono/);
      expect(Math.round(parseProbe(said).seconds)).toBe(seconds);
      expect(last).toBeGreaterThan(0.9);
    }
  });

  test('what can’t become a clip is told in a sentence', async () => {
    await expect(convert('sound.mp3')).rejects.toThrow('no picture in it');
    await expect(convert('broken.mp4')).rejects.toThrow('no picture in it');
    await expect(convert('list.mp4')).rejects.toThrow('no picture in it');
    await expect(convert('broken.png')).rejects.toThrow("couldn't be read");
    const stop = new AbortController();
    const stopped = convert('video.mp4', stop.signal);
    // The first run, which only describes the file, has begun by now, so this goes through the
    // abort listener and not through throwIfAborted.
    stop.abort(new Error('enough'));
    await expect(stopped).rejects.toThrow('enough');
  });
});
