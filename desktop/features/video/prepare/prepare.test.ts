/*
 * Tests how a media file is judged and made ready for streaming. The first tests need no FFmpeg:
 * they feed hand-written FFmpeg text and plain numbers to the functions that parse, compare and
 * build arguments. The block at the end runs the real FFmpeg on small files that are made once in
 * a temporary folder. Each run there writes to the same ready.mp4, so what is read back from it
 * belongs to the latest run, and the tests rely on running one after another.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import type { OutputFormat } from '#shared/relay/output.ts';
import { canStream, FFMPEG, H264 } from '../../../../test/services/streamer.ts';
import { createPrograms } from '../../../lib/programs.ts';
import { runFfmpeg } from '../../../media/clips/index.ts';
import { audioArgs, needsConvert } from './args.ts';
import { createBusiest } from './busiest.ts';
import { prepare } from './index.ts';
import { keyPictureBefore } from './keyPicture.ts';
import { longestGap, parseInfo } from './probe.ts';

const HD: OutputFormat = { width: 1920, height: 1080, fps: 30, sampleRate: 48_000, channelCount: 2 };
const PICTURE =
  'Stream #0:0(und): Video: h264 (High) (avc1 / 0x31637661), yuv420p(tv, bt709), 1920x1080 [SAR 1:1 DAR 16:9], 4771 kb/s, 30 fps, 30 tbr, 15360 tbn (default)';
const SOUND = 'Stream #0:1(und): Audio: aac (LC) (mp4a / 0x6134706D), 48000 Hz, stereo, fltp, 160 kb/s';
const about = (...lines: string[]) =>
  ['  Duration: 01:02:03.50, start: 0.000000, bitrate: 4933 kb/s', ...lines].join('\n');

test('what FFmpeg says of a file is understood', () => {
  // 01:02:03.50 is 3600 + 120 + 3.5 = 3723.5 seconds.
  expect(parseInfo(about(PICTURE, SOUND))).toEqual({
    seconds: 3723.5,
    picture: { codec: 'h264', width: 1920, height: 1080, fps: 30, yuv420p: true, rotated: false },
    hasCover: false,
    sound: { codec: 'aac', sampleRate: 48_000, channelCount: 2 },
    kbps: 4933,
  });
  for (const matrix of ['displaymatrix', 'Display Matrix']) {
    // A quarter turn swaps the sides, so 1920x1080 is reported as 1080x1920. The sign doesn't
    // matter, as only the size of the angle is kept.
    const phone = parseInfo(about(PICTURE, `      ${matrix}: rotation of -90.00 degrees`, SOUND));
    expect(phone.picture).toMatchObject({ width: 1080, height: 1920, rotated: true });
  }
  // Half a turn leaves width and height as they are, but still counts as rotated.
  const upsideDown = about(PICTURE, '      displaymatrix: rotation of -180.00 degrees', SOUND);
  expect(parseInfo(upsideDown).picture).toMatchObject({ width: 1920, height: 1080, rotated: true });
  // A song's cover is listed as a video stream too. Only "(attached pic)" tells it apart, and
  // without that check the song would pass for a video.
  const song = about(
    SOUND,
    'Stream #0:1: Video: mjpeg, yuvj420p(pc), 500x500, 90k tbr, 90k tbn (attached pic)',
  );
  expect(parseInfo(song)).toMatchObject({ picture: null, hasCover: true });
  expect(parseInfo('moov atom not found')).toMatchObject({ seconds: 0, picture: null, sound: null });
});

// Each row swaps one piece of the description and lists the reasons expected, in order. The
// optional last item changes the target instead of the file: 30 fps is near enough to 29.97 to
// stay.
test.each<[string, string, string[], Partial<OutputFormat>?]>([
  ['', '', []],
  ['30 fps', '25 fps', ['25 fps, not 30']],
  ['30 fps', '30 fps', [], { fps: 29.97 }],
  ['yuv420p(', 'yuv420p10le(', ['unusual colour format']],
  ['yuv420p(', 'yuvj420p(', []],
  ['h264 (', 'hevc (', ['video is hevc, not H.264']],
  ['48000 Hz, stereo', '44100 Hz, mono', ['44100 Hz sound, not 48000', '1 sound channels, not 2']],
  [SOUND, '', ['no sound']],
])('with "%s" as "%s" it is converted for %o', (from, to, reasons, target) => {
  // Only the first match is replaced. For 25 fps the "30 tbr" after it stays, which does no harm
  // because tbr is read only where fps is missing.
  const info = parseInfo(about(PICTURE, SOUND).replace(from, to));
  expect(needsConvert(info, { ...HD, ...target }, 2)).toEqual(reasons);
});

test('the end of a file counts as a gap between key pictures too', () => {
  // Sorted, the times are 0, 2, 4 and 6.5, and the end at 8 closes the last stretch. The gaps are
  // 2, 2, 2.5 and 1.5.
  expect(longestGap([4, 0, 2, 6.5], 8)).toBe(2.5);
  // A lone key picture at 0 leaves all 30 seconds as one gap. With none at all the gap is
  // infinite, so it exceeds whatever limit it is compared with.
  expect([longestGap([0], 30), longestGap([], 30)]).toEqual([30, Number.POSITIVE_INFINITY]);
  // 5000 seconds at 60 pictures each. Spreading that many values into one Math.max call could
  // overflow the stack.
  const eachPicture = Array.from({ length: 300_000 }, (_, picture) => picture / 60);
  expect(longestGap(eachPicture, 5000)).toBeCloseTo(1 / 60);
});

test('the wave of a song lies across the lower part, at what every platform takes', () => {
  const song = { input: 'in', output: 'out', inputArgs: [], target: HD, cover: '', maxSeconds: 9 };
  const args = audioArgs({ ...song, mostKbps: null });
  expect(args).toContain('2488k');
  expect(args[args.indexOf('-filter_complex') + 1]).toMatch(/s=1920x194:.*overlay=0:800:/);
  expect(audioArgs({ ...song, mostKbps: 2000 })).toContain('1840k');
});

test('a quiet beginning makes up for no busy part', () => {
  const { hear, kbps } = createBusiest(3600);
  // Sets the unit of the times that follow: a tenth of a second, so a duration of 10 is one
  // second.
  hear('#tb 0: 1/10');
  // Two minutes of 1000 kbps, one of 9000, in packets of a second.
  for (let second = 0; second < 180; second++) {
    // 125,000 bytes in a second are 1000 kbps, and 1,125,000 are 9000.
    hear(`0, ${second * 10}, ${second * 10}, 10, ${second < 120 ? 125_000 : 1_125_000}, 0x1, F=0x0`);
  }
  // The mean of all three minutes would be about 3667 kbps, which would hide the minute that a
  // platform objects to.
  expect(kbps()).toBe(9000);
  // To go through all that time would take longer than any test may.
  hear('0, 40000000000, 40000000000, 10, 125000, 0x1, F=0x0');
  expect(kbps()).toBe(9000);
});

describe.skipIf(!canStream)('with FFmpeg', () => {
  // Set in beforeAll, so paths can be built only inside hooks and tests, not while the tests are
  // being collected.
  let folder: string;
  const programs = createPrograms();
  const tools = { programs, ffmpeg: () => FFMPEG };
  // The same size, rate and sound as fits.mkv, so that a file made with those settings needs no
  // converting.
  const target: OutputFormat = { width: 320, height: 180, fps: 15, sampleRate: 44_100, channelCount: 2 };
  const at = (name: string) => join(folder, name);
  // Blocks until the file is written, which lets later files be built from earlier ones.
  const make = (name: string, ...source: string[]) =>
    execFileSync('ffmpeg', ['-v', 'error', ...source, at(name)]);
  // The options come last and can replace any default. Since t hands the text back untouched,
  // errors keep placeholders such as {length}.
  const run = (name: string, options = {}) =>
    prepare(tools, { input: at(name), output: at('ready.mp4'), target, t: text => text, ...options });
  // FFmpeg ends with an error code when it is given no output, but it has described the input by
  // then. So only the text is used.
  const described = async () => parseInfo((await runFfmpeg(tools, ['-i', at('ready.mp4')])).said);

  beforeAll(() => {
    folder = mkdtempSync(join(tmpdir(), 'prepare-'));
    const picture = ['-f', 'lavfi', '-i', 'testsrc=d=6:s=320x180:r=15'];
    const tone = ['-f', 'lavfi', '-i', 'sine=d=6:r=44100'];
    const codecs = [...H264, '-c:a', 'aac', '-ac', '2'];
    // 30 pictures at 15 fps put a key picture at least every 2 seconds. The trim test counts on
    // those at 0, 2 and 4.
    make('fits.mkv', ...picture, ...tone, ...codecs, '-g', '30');
    const noise = ['-f', 'lavfi', '-i', 'testsrc=d=6:s=320x180:r=15,noise=alls=50:allf=t'];
    make('noisy.mkv', ...noise, ...tone, ...codecs, '-g', '30');
    make('whole.flv', '-t', '5', '-i', at('fits.mkv'), '-c', 'copy');
    const whole = readFileSync(at('whole.flv'));
    // In latin1 each character stands for one byte, so this finds raw bytes. The undefined offset
    // makes it search the whole buffer from its end.
    const lastKeyPicture = whole.lastIndexOf('\x17\x01\0\0', undefined, 'latin1');
    // Ends the file 500 bytes after the start of that match, like a recording that broke off.
    writeFileSync(at('cut.flv'), whole.subarray(0, lastKeyPicture + 500));
    // Six seconds hold only 90 pictures, so a limit of 900 never calls for a second key picture.
    make('sparse.mp4', ...picture, ...tone, ...codecs, '-g', '900');
    make('silent.mp4', '-f', 'lavfi', '-i', 'testsrc=d=2:s=90x160:r=10');
    make('cover.png', '-f', 'lavfi', '-i', 'color=red:s=90x90', '-frames:v', '1');
    const song = ['-i', at('cover.png'), '-map', '0', '-map', '1', '-c:a', 'libmp3lame'];
    make('song.mp3', ...tone, ...song, '-disposition:v', 'attached_pic');
    writeFileSync(at('list.mp4'), "ffconcat version 1.0\nfile 'fits.mkv'\n");
    writeFileSync(at('broken.mp4'), 'no video');
  });
  afterAll(async () => {
    // Programs must be gone before the folder is: Windows refuses to delete a file that is still
    // open.
    await programs.stopAll();
    rmSync(folder, { recursive: true });
  });

  // Expectations are partial. The silent file also differs in size and rate, so its list only has
  // to contain the missing sound.
  test.each([
    ['fits.mkv', { why: [], isSong: false }],
    ['cut.flv', { why: [] }],
    ['sparse.mp4', { why: ['keyframes too far apart'] }],
    ['silent.mp4', { why: expect.arrayContaining(['no sound']) }],
    ['song.mp3', { why: ['sound only'], isSong: true }],
  ])('%s is made ready, whatever it was', async (name, expected) => {
    let last = 0;
    const onProgress = (done: number) => {
      last = done;
    };
    const prepared = await run(name, { onProgress, isForeign: true });
    expect(prepared).toMatchObject(expected);
    expect(last).toBe(1);
    const info = await described();
    expect(prepared.seconds).toBe(info.seconds);
    // What is wrong with one would end the whole playlist.
    const check = ['-v', 'error', '-i', at('ready.mp4'), '-f', 'null', '-'];
    // Decodes the whole result and prints errors only, so exit code 0 with no text means that
    // every packet could be read.
    expect(await runFfmpeg(tools, check)).toEqual({ code: 0, said: '' });
    // What was made has to pass the same check that decides whether a file needs converting.
    expect(needsConvert(info, target, 2)).toEqual([]);
    expect(readdirSync(folder).filter(file => file.includes('.cover.'))).toEqual([]);
  });

  test('what platforms would refuse is made smaller, and all else is left as it is', async () => {
    const { kbps } = parseInfo((await runFfmpeg(tools, ['-i', at('noisy.mkv')])).said);
    // The order matters: the run limited to 500 comes last, so ready.mp4 holds the smaller video
    // when it is measured below. A limit equal to the file's own rate still lets it through.
    for (const [mostKbps, reasons] of [
      [null, []],
      [kbps, []],
      [500, [expect.stringMatching(/ kbps, not 500$/)]],
    ] as const) {
      expect((await run('noisy.mkv', { mostKbps })).why).toEqual(reasons);
    }
    expect((await described()).kbps).toBeLessThan(kbps / 2);
  });

  test('a trimmed video begins on a key picture', async () => {
    // The start moves back to the key picture before it, never on to a nearer one: 3.9 gives 2,
    // although 4 is closer.
    for (const [wanted, found] of [
      [3.9, 2],
      [4.1, 4],
      [1, 0],
    ] as const) {
      expect(await keyPictureBefore(tools, at('fits.mkv'), wanted)).toBeCloseTo(found, 1);
    }
  });

  test('what can’t be streamed is told in a sentence', async () => {
    await expect(run('broken.mp4')).rejects.toThrow('no picture or sound in it');
    await expect(run('fits.mkv', { maxSeconds: 2 })).rejects.toThrow('That video is {length} long.');
    // A list would lead FFmpeg to other files.
    for (const isForeign of [true, false]) {
      await expect(run('list.mp4', { isForeign })).rejects.toThrow('no picture or sound in it');
    }
    const stop = new AbortController();
    // Not awaited, so that the abort arrives while the work is under way.
    const stopped = run('sparse.mp4', { signal: stop.signal });
    stop.abort();
    await expect(stopped).rejects.toThrow('was stopped');
    await expect(run('sparse.mp4', { timeoutMs: 1 })).rejects.toThrow('took too long');
  });
});
