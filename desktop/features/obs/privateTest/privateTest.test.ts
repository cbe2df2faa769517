/*
 * Tests the way from FFmpeg's log to the finished check in three stages: measuring, judging and
 * running. Measuring mostly works on log lines made up here; one test encodes a real file and is
 * skipped where the machine can't stream. Judging starts from one healthy measurement and changes
 * a single thing in each case. The check itself runs on fake timers: a test sets the shared
 * variables for what is online, what is live and what the probe answers, moves the clock, and then
 * looks at the state and at the log of calls. These variables are set anew before each of those
 * tests.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { Feed } from '#shared/relay/destinations.ts';
import { t } from '../../../../src/i18n/node.ts';
import { keeperIn } from '../../../../test/keeper.ts';
import { canStream, FFMPEG, H264 } from '../../../../test/services/streamer.ts';
import { createPrograms } from '../../../lib/programs.ts';
import { createPrivateTest } from './index.ts';
import { checkItems } from './items.ts';
import { measure, parseStream, type StreamMetrics } from './measure.ts';
import { probe } from './probe.ts';

const VIDEO =
  '  Stream #0:0: Video: h264 (High), yuv420p(tv, bt709, progressive), 1920x1080 [SAR 1:1 DAR 16:9], 60 fps, 60 tbr, 90k tbn';
const AUDIO = '  Stream #0:1: Audio: aac (LC), 48000 Hz, stereo, fltp';

/** As FFmpeg writes them: 60 pictures a second, with keyframes at these seconds. */
function read({
  seconds,
  keys,
  kbps = 6000,
  more = [],
}: {
  seconds: number;
  /**
   * Each must be exactly a multiple of 1/60 s, since it is looked up among the computed times: 3.5
   * is picture 210.
   */
  keys: number[];
  kbps?: number;
  more?: string[];
}) {
  // One picture more than seconds × 60, so that first and last lie exactly that many seconds
  // apart.
  const packets = Array.from({ length: seconds * 60 + 1 }, (_, index) => {
    const at = index / 60;
    // At 6000 kbps each picture has 12,500 bytes.
    const size = Math.round((kbps * 1000) / 8 / 60);
    // Whole milliseconds, so the steps are 16 and 17 ms and the measuring has to even them out to
    // 60 fps.
    const time = at.toFixed(3);
    // The dts is missing on purpose, so the parser has to take the pts. The size must stay last,
    // because that line completes a packet.
    const about = [`  keyframe=${Number(keys.includes(at))}`, `  dts=NOPTS  pts=${time}`, `  size=${size}`];
    // Those of the sound are no pictures.
    return ['stream #1:', '  keyframe=1', `  dts=${time}  pts=${time}`, '  size=400', 'stream #0:', ...about];
  }).flat();
  // The last line names a second video stream of 1x1. The parser must keep the first.
  return measure(parseStream([VIDEO, AUDIO, ...more, ...packets, '  Stream #0:0: Video: wrapped, 1x1']));
}
const HEALTHY = read({ seconds: 10, keys: [0, 2, 4, 6, 8, 10] });

test('a stream is measured from what FFmpeg says of its packets', () => {
  // 6010 and not 6000, because 601 pictures are counted over 10 seconds: 601 × 12,500 × 8 / 10 =
  // 6,010,000 bits a second.
  expect(HEALTHY).toMatchObject({ fps: 60, kbps: 6010, keyframes: 6, keyint: 2, keyintMax: 2 });
  expect(HEALTHY.video).toMatchObject({ codec: 'h264', width: 1920, height: 1080, declaredFps: 60 });
  expect(HEALTHY.audio).toEqual({ codec: 'aac', profile: 'LC', sampleRate: 48_000, channels: 2 });
  // Read from between two keyframes.
  expect(read({ seconds: 5, keys: [1, 3.5] })).toMatchObject({ keyintMax: 2.5 });
  // A single keyframe gives no interval, but 9.5 s without another follow it.
  expect(read({ seconds: 10, keys: [0.5] })).toMatchObject({ keyframes: 1, longestNoKey: 9.5 });
});

test.skipIf(!canStream)(
  'a quiet picture that is padded to its bitrate is measured without a word on its padding',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'quiet-'));
    const programs = createPrograms();
    // The programs are stopped before the folder goes, as they may still be reading the file in
    // it.
    onTestFinished(async () => {
      await programs.stopAll();
      rmSync(folder, { recursive: true });
    });
    const file = join(folder, 'quiet.flv');
    // Constant bitrate makes the encoder fill up a black picture, which needs next to nothing, to
    // 6 Mbit/s.
    const rate = ['-b:v', '6M', '-maxrate', '6M', '-bufsize', '6M', '-x264-params', 'nal-hrd=cbr'];
    // 30 pictures a second with a keyframe every 60 make the interval of 2 s expected below.
    const input = ['-f', 'lavfi', '-i', 'color=black:s=320x180:r=30:d=5', ...H264, '-g', '60'];
    execFileSync('ffmpeg', ['-v', 'error', ...input, ...rate, file]);
    let lines = 0;
    // Passes each line on after counting it. The handler must come after the spread job, or the
    // job's own would replace it.
    const run: typeof programs.run = (program, args, job) =>
      programs.run(program, args, {
        ...job,
        onErrorLine(line) {
          lines++;
          job.onErrorLine?.(line);
        },
      });
    const { keyint, kbps } = await probe({ programs: { run }, ffmpeg: () => FFMPEG }, ['-i', file], 5);
    expect([keyint, Math.round(kbps / 1000)]).toEqual([2, 6]);
    // A live stream would wait for the log.
    expect(lines).toBeLessThan(10_000);
  },
);

test('the size of AV1 is what its packets say, whatever the media server made up', () => {
  // The header holds each size less one, so 852 is written as 851 and the parser adds the one
  // back.
  const size = (width: number, height: number) => [
    `[trace_headers @ 0x5] 53          max_frame_width_minus_1                            11 = ${width - 1}`,
    `[trace_headers @ 0x5] 63          max_frame_height_minus_1                           11 = ${height - 1}`,
  ];
  // Divides the guess from the truth: sizes before the first packet line are ignored, those after
  // it count.
  const packet = '[trace_headers @ 0x5] Packet: 15691 bytes, key frame, pts 0, dts 0, duration 33.';
  const { video } = parseStream([
    '  Stream #0:0: Video: av1 (Main), yuv420p(tv), 1920x1080, 30 fps, 30 tbr, 1k tbn',
    ...[...size(1920, 1080), packet, ...size(852, 480)],
  ]);
  expect(video).toMatchObject({ width: 852, height: 480 });
});

// Each row holds the app, the changes to the healthy metrics, the changes to the source, the
// expected titles and the fix of the first fault. A row without a fix expects none, as for
// "streamlabs", where nothing can be changed from here.
test.each<[string, Partial<StreamMetrics>, object, string, object?]>([
  ['obs', {}, {}, 'ok ok ok ok ok ok'],
  [
    'obs',
    { longestNoKey: 9.5, keyframes: 1, keyintMax: 0 },
    {},
    'Keyframes: none for 9.5 seconds',
    { keyint: 2 },
  ],
  ['obs', { longestNoKey: 2.5, keyintMax: 2.5 }, {}, 'Keyframes: every 2.5 seconds', { keyint: 2 }],
  ['obs', { kbps: 6700 }, {}, 'Bitrate: about 6,700 kbps', { bitrate: 6000 }],
  ['obs', { fps: 50 }, {}, 'Frame rate: 50 fps, but OBS is set to 60', { fps: 30 }],
  ['obs', { audio: { ...HEALTHY.audio!, channels: 1 } }, {}, 'Sound: AAC, 48 kHz, mono', { channels: 2 }],
  ['obs', { audio: null }, {}, 'Sound: none'],
  ['obs', { kbps: 2000 }, {}, 'Bitrate: about 2,000 kbps'],
  ['obs', {}, { feed: 'vertical' }, 'Size: 1920×1080 is not vertical'],
  ['streamlabs', { longestNoKey: 4, keyintMax: 4 }, {}, 'Keyframes: every 4 seconds'],
  ['phone', { audio: { ...HEALTHY.audio!, channels: 1 } }, {}, 'ok ok ok ok ok ok'],
])('%s with %o %o: %s', (app, changes, source, expected, fix) => {
  const metrics = { ...HEALTHY, ...changes };
  const items = checkItems(metrics, { feed: 'main', platforms: ['twitch', 'kick'], app, t, ...source });
  const wrong = items.filter(({ level }) => level !== 'ok');
  // Joins the titles of all that isn't "ok", so a second, unexpected fault fails the row too. With
  // no fault the text is empty and the six levels are compared instead.
  expect(wrong.map(({ title }) => title).join() || items.map(({ level }) => level).join(' ')).toBe(expected);
  expect(wrong[0]?.fix).toEqual(fix);
  // A brace left in a sentence would be a placeholder that got no value.
  for (const { detail } of items) expect(detail).not.toMatch(/[{}]/);
});

describe('a check', () => {
  let folder: string;
  let online: Feed[];
  let isLive: boolean;
  // The probe's answer, held back until a test resolves or rejects it.
  let answer: PromiseWithResolvers<StreamMetrics>;
  // The calls to begin and end a test, in order: "begin", then the goLive value of each end.
  const told: (string | boolean)[] = [];

  beforeEach(() => {
    // Replaces the clock as well as the timers, so deadlines and ticks move together.
    vi.useFakeTimers();
    vi.spyOn(console, 'log').mockImplementation(() => {});
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    folder = mkdtempSync(join(tmpdir(), 'check-'));
    [online, isLive] = [[], false];
    told.length = 0;
    answer = Promise.withResolvers();
  });
  afterEach(() => {
    vi.useRealTimers();
    rmSync(folder, { recursive: true, force: true });
  });

  const open = () => {
    const check = createPrivateTest({
      keeper: keeperIn(folder),
      // Reads the variable at each call, so a test can start or stop the stream between two ticks.
      feedsOnline: () => online,
      // One that nobody checks would be called forgotten.
      beginTest: () => told.push(state(check) ? 'begin' : 'nobody checks it') > 0 && !isLive,
      endTest: async goLive => void told.push(goLive),
      // Each probe takes the promise that is current when it starts; replacing it later doesn't
      // reach a probe under way.
      probeFeed: () => answer.promise,
      platformsFor: () => ['twitch'],
      app: () => 'obs',
      t,
      onChange() {},
    });
    return check;
  };
  const state = (check: ReturnType<typeof open>) => check.view().obsCheck?.state;

  test('a test reads every feed, keeps what it found, and then waits for no further stream', async () => {
    const check = open();
    check.start();
    expect([state(check), told]).toEqual(['waiting', ['begin']]);
    online = ['main', 'vertical'];
    // The tick at 1 s sees the stream and sets the reading for 3 s later; the tick at 4 s starts
    // it.
    await vi.advanceTimersByTimeAsync(4000);
    answer.resolve(HEALTHY);
    await vi.advanceTimersByTimeAsync(1000);
    expect([state(check), told]).toEqual(['done', ['begin', false]]);
    expect(check.view().lastObsCheck).toMatchObject({
      // The upright feed isn't upright.
      fixes: 1,
      items: [{ id: 'size', level: 'fix' }],
      summary: '1920×1080 · 60 fps · keyframes every 2 s + vertical 1920×1080 · 60 fps · keyframes every 2 s',
    });
    expect(console.log).toHaveBeenCalledWith('[relay] OBS check done (1 to fix, 0 warnings)');
    await check.stop(true);
    expect([state(check), told.at(-1)]).toEqual([undefined, true]);
    vi.useRealTimers();
    await check.end();
  });

  test('a test that waited when the app ended waits on for the rest of its time', async () => {
    const check = open();
    // Its time is already over, so no check is begun.
    check.takeUp(Date.now() - 1);
    expect(state(check)).toBeUndefined();
    check.takeUp(Date.now() + 60_000);
    expect(check.view().obsCheck).toMatchObject({ state: 'waiting', test: true });
    online = ['main'];
    await vi.advanceTimersByTimeAsync(5000);
    answer.resolve(HEALTHY);
    await vi.advanceTimersByTimeAsync(1000);
    // It was begun before, and ends as ever.
    expect([state(check), told]).toEqual(['done', [false]]);
    vi.useRealTimers();
    await check.end();
  });

  test('a running stream is only read, also while it is held on the clip or drops before its turn', async () => {
    const check = open();
    isLive = true;
    check.start();
    expect([state(check), check.view().obsCheck?.test]).toEqual(['waiting', false]);
    online = ['main'];
    // One tick, enough to go from waiting to checking but not to read.
    await vi.advanceTimersByTimeAsync(1000);
    online = [];
    // At 4 s the reading is due but the stream is gone, so the check goes back to waiting.
    await vi.advanceTimersByTimeAsync(3000);
    isLive = false;
    await vi.advanceTimersByTimeAsync(1000);
    expect([state(check), check.view().obsCheck?.test]).toEqual(['waiting', false]);
    await vi.advanceTimersByTimeAsync(3 * 60_000);
    expect(state(check)).toBe('expired');
    // A finished check is shown for 10 minutes and then cleared by the next tick.
    await vi.advanceTimersByTimeAsync(11 * 60_000);
    expect(check.view().obsCheck).toBeNull();
  });

  test('a check that is started again forgets what the old one reads', async () => {
    const check = open();
    // Already online at the start, so the check begins as "checking" and the first tick reads at
    // once, without the settling time.
    online = ['main'];
    check.start();
    await vi.advanceTimersByTimeAsync(1000);
    const old = answer;
    answer = Promise.withResolvers();
    check.start();
    // The old reading ends after the new check has begun and must leave it alone.
    old.resolve(HEALTHY);
    await vi.advanceTimersByTimeAsync(1000);
    expect(state(check)).toBe('checking');
    answer.reject(new Error('No video'));
    await vi.advanceTimersByTimeAsync(1000);
    // No feed could be read, so the check fails without ending the test.
    expect(check.view().obsCheck).toMatchObject({
      state: 'failed',
      error: expect.stringMatching(/^The stream stopped/),
    });
    // It asks for the stream again, which no platform may get.
    expect(told).not.toContain(false);
    await check.end();
  });
});
