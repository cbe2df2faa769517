/*
 * Tests the playlist helpers as plain functions, then the player against a fake program launcher,
 * and last the player with a real FFmpeg that streams to a listening one. With the fake, the test
 * plays FFmpeg's part: it waits for a launch with `started`, feeds progress lines or an exit code
 * into the recorded run, and reads the list or `told` to see what followed. Senders and playing
 * programs are recorded apart, so a test can show that the stream into the relay stayed open while
 * the playlist was replaced.
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Writable } from 'node:stream';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { fill } from '#shared/fill.ts';
import { freePort } from '../../../../test/ports.ts';
import { canStream, FFMPEG } from '../../../../test/services/streamer.ts';
import { createPrograms } from '../../../lib/programs.ts';
import { createPlayer } from './index.ts';
import { concatList, locate, type PlayItem, playable, sendArgs, shuffled } from './playlist.ts';

const video = (id: string, seconds: number, fields: Partial<PlayItem> = {}): PlayItem => ({
  id,
  name: id,
  file: `/videos/${id}.mp4`,
  seconds,
  trimIn: 0,
  trimOut: 0,
  ...fields,
});

test('FFmpeg reads the list with its trims, whatever the files are called', () => {
  const list = [video('a', 100, { trimIn: 5, trimOut: 90, file: "C:\\Videos\\it's.mp4" }), video('b', 60)];
  // The offset counts from the trimmed start: 5 + 10 gives inpoint 15. Up to 90 that leaves 75
  // seconds, and the duration line has a tenth more. Backslashes become slashes, and the quote is
  // closed, escaped and opened again.
  expect(concatList(list, 10)).toBe(
    "file 'C:/Videos/it'\\''s.mp4'\ninpoint 15.000\noutpoint 90.000\nduration 75.100\nfile '/videos/b.mp4'\n",
  );
  // An end trim at the full length cuts nothing, so no outpoint is written.
  expect(concatList([video('c', 60, { trimOut: 60 })])).toBe("file '/videos/c.mp4'\n");
  // Nothing is left to play of these: one is trimmed up to its end, one has no length, and one has
  // no file.
  expect(playable([video('d', 10, { trimIn: 10 }), video('e', 0), video('f', 9, { file: '' })])).toEqual([]);
  expect(sendArgs('srt://a').slice(-3)).toEqual(['-f', 'mpegts', 'srt://a']);
});

// One round lasts 10 + 20 = 30 seconds. Second 35 is thus 5 seconds into the next round of a loop,
// but stays at the end of the last video without one. Second 10 already belongs to the second
// video.
test.each([
  [25, false, 1, 15],
  [35, true, 0, 5],
  [35, false, 1, 20],
  [10, false, 1, 0],
])('after %i seconds (loop: %s) it is at video %i, second %i', (seconds, loop, index, offset) => {
  expect(locate([video('a', 10), video('b', 20)], seconds, loop)).toEqual({ index, offset });
});

test('a new order never opens with the video that just ended', () => {
  // The lowest and nearly the highest random value, so that both ends of the shuffle are tried.
  for (const random of [() => 0, () => 0.99]) {
    expect(shuffled([video('a', 1), video('b', 1)], random, 'a')[0]?.id).toBe('b');
  }
});

interface Run {
  list: string;
  onErrorLine(line: string): void;
  onEnd(end: { code: number | null }): void;
  ended: boolean;
}

describe('the player', () => {
  let folder: string;
  let runs: Run[];
  /** The stream into the relay, each time that one was opened. */
  let senders: Run[];
  let taken: boolean;
  let told: string[];
  const programs = {
    run(
      _program: string,
      args: readonly string[],
      job: Pick<Run, 'onErrorLine' | 'onEnd'> & { output?: Writable },
    ) {
      const input = args[args.indexOf('-i') + 1]!;
      // The sender reads from its standard input, a player from a list file. The list is read at
      // launch, because the player deletes the file once the run is over.
      const isSender = input === 'pipe:0';
      const run = {
        ...job,
        list: isSender ? '' : readFileSync(input, 'utf8'),
        ended: false,
        // The output ends before the exit is reported, as nothing more can come from a program
        // that is gone.
        onEnd(end: { code: number | null }) {
          job.output?.end();
          job.onEnd(end);
        },
      };
      (isSender ? senders : runs).push(run);
      return {
        pid: 1,
        // Ending a run from outside just marks it. onEnd is not called, so a test that wants an
        // exit reported has to do that itself.
        async end() {
          run.ended = true;
        },
      };
    },
  } as unknown as ReturnType<typeof createPrograms>;
  const make = () =>
    createPlayer({
      tools: { programs, ffmpeg: () => 'ffmpeg' },
      url: () => 'rtmp://here',
      folder,
      isTaken: async () => taken,
      // Makes each shuffle repeatable.
      random: () => 0,
      t: fill,
      onState: () => {},
      onItem: ({ id }) => told.push(id),
      onEnd: (why, error) => told.push(error || why),
    });

  beforeEach(() => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
    folder = mkdtempSync(join(tmpdir(), 'player-'));
    [runs, senders, taken, told] = [[], [], false, []];
    return () => {
      vi.useRealTimers();
      rmSync(folder, { recursive: true });
    };
  });
  /** Until FFmpeg was started so often. Only timers stand still. */
  async function started(count: number) {
    // With an open sender, launch waits 500 ms on the frozen clock, and then writes its list with
    // real file access. Each turn therefore moves the clock a little and lets pending work
    // through.
    while (runs.length < count) {
      vi.advanceTimersByTime(10);
      await new Promise(resolve => setImmediate(resolve));
    }
    return runs.at(-1)!;
  }
  // Lets pending work finish without moving the clock, for checks that nothing more was launched.
  const settled = async () => {
    for (let turns = 0; turns < 50; turns++) await new Promise(resolve => setImmediate(resolve));
  };
  const progress = (run: Run, seconds: number) => run.onErrorLine(`out_time_us=${seconds * 1_000_000}`);
  const crash = (run: Run) => run.onEnd({ code: 1 });

  test('it tells each video, and ends when the list has', async () => {
    const player = make();
    expect(() => player.start([video('a', 0)], { loop: false, shuffle: false })).toThrow('Add a video');
    player.start([video('a', 10), video('b', 20)], { loop: false, shuffle: false });
    const run = await started(1);
    // Second 5 is still in a, which was told already, so it adds nothing. Second 11 is 1 second
    // into b, and 29 is 19 seconds into it.
    for (const at of [1, 5, 11, 29]) progress(run, at);
    expect(player.status()).toMatchObject({ state: 'playing', index: 1, positionS: 19, item: { id: 'b' } });
    run.onEnd({ code: 0 });
    await settled();
    expect(told).toEqual(['a', 'b', 'ended']);
    expect(player.isPlaying()).toBe(false);
    // The player doesn't wait for the list file to be deleted, hence the poll.
    await expect.poll(() => readdirSync(folder)).toEqual([]);
  });

  test('it gets over three crashes where it was, and a healthy minute forgives them', async () => {
    const player = make();
    player.start([video('a', 100), video('b', 100)], { loop: false, shuffle: false });
    // Second 130 is 30 seconds into b, the place where each restart has to begin.
    progress(await started(1), 130);
    for (const [count, wait] of [2000, 5000, 15_000].entries()) {
      crash(runs.at(-1)!);
      expect(player.status().state).toBe('restarting');
      vi.advanceTimersByTime(wait - 1);
      await settled();
      // A millisecond before the wait is over, nothing may have been launched.
      expect(runs).toHaveLength(count + 1);
      vi.advanceTimersByTime(1);
      await started(count + 2);
    }
    expect(runs.at(-1)?.list).toBe("file '/videos/b.mp4'\ninpoint 30.000\n");
    // Progress from a run older than 60 seconds sets the crash count back to 0, so the next crash
    // waits 2000 ms again.
    vi.advanceTimersByTime(60_001);
    progress(runs.at(-1)!, 31);
    crash(runs.at(-1)!);
    vi.advanceTimersByTime(2000);
    await started(5);
    // The crash above was the first of a new row. These are the second, the third and the fourth,
    // which is one too many.
    for (const wait of [5000, 15_000, 0]) {
      crash(runs.at(-1)!);
      vi.advanceTimersByTime(wait);
      if (wait) await started(runs.length + 1);
    }
    expect(told.at(-1)).toBe('The video kept stopping: FFmpeg stopped (1).');
  });

  // The videos last 10 seconds each. At 9.5 a is still on, so b follows. At 10.1 b seems to have
  // begun, but less than a second in it counts as not yet played. At 12 it is b that broke off, so
  // c follows.
  test.each([
    [9.5, 'b'],
    [10.1, 'b'],
    [12, 'c'],
  ])('when nothing can be read from second %f on, video %s comes next', async (seconds, next) => {
    const player = make();
    player.start([video('a', 10), video('b', 10), video('c', 10)], { loop: false, shuffle: false });
    const stopped = await started(1);
    progress(stopped, seconds);
    stopped.onErrorLine('playlist.txt: Invalid data found when processing input');
    // Exit code 0 after an error line is how FFmpeg reports a file it could not read on. It must
    // not count as a crash: the state is 'starting', not 'restarting', and the sender stays open.
    stopped.onEnd({ code: 0 });
    const { list } = await started(2);
    expect(list.startsWith(`file '/videos/${next}.mp4'\n`)).toBe(true);
    expect([player.status().state, senders[0]?.ended]).toEqual(['starting', false]);
    await player.stop();
  });

  test('it never takes the way from somebody else, also not when the streamer skips', async () => {
    const player = make();
    // Two ways out of the wait after a crash: the restart timer runs out, or the streamer skips
    // before it does. Both go through launch, which asks isTaken because the sender is closed by
    // then.
    for (const goOn of [() => vi.advanceTimersByTime(2000), () => player.skip()]) {
      const before = runs.length;
      taken = false;
      player.start([video('a', 10), video('b', 10)], { loop: true, shuffle: false });
      progress(await started(before + 1), 1);
      taken = true;
      // The media server hangs up on whoever was there before.
      crash(senders.at(-1)!);
      goOn();
      await settled();
      expect([runs.length, player.status().state, told.at(-1)]).toEqual([
        before + 1,
        'taken_over',
        'taken_over',
      ]);
    }
  });

  test('its own stream is no obstacle, and the last wish counts', async () => {
    const player = make();
    player.start([video('a', 10), video('b', 10), video('c', 10)], { loop: false, shuffle: false });
    progress(await started(1), 1);
    // While its own sender is open, launch doesn't ask isTaken, or it would take its own stream
    // for somebody else's.
    taken = true;
    player.skip();
    // What was sent ahead of its time is shown first.
    vi.advanceTimersByTime(400);
    await settled();
    // 400 of the 500 ms have passed, so the list with b isn't launched yet.
    expect(runs).toHaveLength(1);
    expect((await started(2)).list).toMatch(/^file '\/videos\/b/);
    expect([runs[0]?.ended, senders.length, senders[0]?.ended]).toEqual([true, 1, false]);
    // The crash sets a restart timer, which stop has to clear; otherwise a third run would begin
    // within the minute.
    crash(runs[1]!);
    await player.stop();
    vi.advanceTimersByTime(60_000);
    await settled();
    expect([runs.length, player.status().state]).toEqual([2, 'stopped']);
  });

  test('a new playlist takes over at the end of the video on now', async () => {
    const player = make();
    player.start([video('a', 10), video('b', 10), video('c', 10)], { loop: false, shuffle: false });
    const run = await started(1);
    // Second 12 is 2 seconds into b, so b is the video behind which the new list takes over.
    progress(run, 12);
    player.setQueue([video('x', 10), video('b', 10), video('y', 10)]);
    expect(() => player.setQueue([])).toThrow('at least one');
    // This leaves 0.7 seconds of b, just over the 0.6 at which the new list takes over. At 19.5
    // half a second is left, and it goes on with y, which follows b in the new list.
    progress(run, 19.3);
    expect(player.status().next).toHaveLength(3);
    progress(run, 19.5);
    expect((await started(2)).list).toMatch(/^file '\/videos\/y/);
    // After the last of a new list comes the end.
    player.setQueue([video('y', 10)]);
    player.skip();
    expect(told.at(-1)).toBe('ended');
    await player.stop();
  });

  test('a loop goes on for hours in one run, and a shuffled one gets a new order each time', async () => {
    const player = make();
    player.start([video('a', 10, { trimIn: 1 }), video('b', 11)], { loop: true, shuffle: false });
    const run = await started(1);
    // a lasts 9 seconds after its trim and b 11, so a round takes 20 and second 21 is in a again.
    for (const at of [1, 11, 21]) progress(run, at);
    expect(told).toEqual(['a', 'b', 'a']);
    // Counts the rounds written into one list, at 20 seconds each: together they must last more
    // than six hours.
    expect(run.list.match(/a\.mp4'\ninpoint 1\.000\nfile '.+b\.mp4'/g)!.length * 20).toBeGreaterThan(
      6 * 3600,
    );
    player.skip();
    const behind = await started(2);
    progress(behind, 1);
    behind.onEnd({ code: 0 });
    // It goes on behind the last one that was played.
    expect((await started(3)).list).toMatch(/^file '.+b\.mp4'\nfile '.+a\.mp4'/);
    player.start([video('a', 10), video('b', 10)], { loop: true, shuffle: true });
    const [first] = player.items();
    // Remembered before the next shuffle, which must not open with the video that has just ended.
    const last = player.items().at(-1);
    const shuffled = await started(4);
    progress(shuffled, 20);
    shuffled.onEnd({ code: 0 });
    await started(5);
    expect(player.items()[0]).not.toEqual(last);
    expect(first).toBeDefined();
    // A skip, two new rounds and a second start all went through the same sender.
    expect(senders).toHaveLength(1);
    await player.stop();
    expect(senders[0]?.ended).toBe(true);
  });
});

describe.skipIf(!canStream)('with FFmpeg', () => {
  let folder: string;
  const programs = createPrograms();
  const at = (name: string) => join(folder, name);

  beforeEach(() => {
    folder = mkdtempSync(join(tmpdir(), 'joint-'));
  });
  afterEach(async () => {
    await programs.stopAll();
    rmSync(folder, { recursive: true });
  });

  /** Dark and silent, or white and loud: whoever sees the change hears it too. */
  function make(name: string, isLoud: boolean, seconds: number, ...encoder: string[]) {
    const picture = ['-f', 'lavfi', '-i', `color=${isLoud ? 'white' : 'black'}:s=160x90:r=30:d=${seconds}`];
    const sound = ['-f', 'lavfi', '-i', isLoud ? `sine=r=48000:d=${seconds}` : `anullsrc=r=48000:cl=mono`];
    // A key picture comes every 30 frames, so there is one at second 1, where the trimmed item
    // starts. Copied video can't begin cleanly anywhere else.
    const codecs = ['-c:v', 'libx264', '-pix_fmt', 'yuv420p', '-g', '30', ...encoder, '-c:a', 'aac'];
    const base = ['-video_track_timescale', '90000', '-t', String(seconds)];
    execFileSync('ffmpeg', ['-v', 'error', ...picture, ...sound, ...codecs, ...base, at(name)]);
    return video(name, seconds, { file: at(name) });
  }
  const decoded = (...args: string[]) =>
    execFileSync('ffmpeg', ['-v', 'error', '-i', at('got.flv'), ...args, '-'], {
      maxBuffer: 1e8,
      stdio: ['ignore', 'pipe', 'ignore'],
    });

  test('sound and picture change together at each joint', async () => {
    const port = await freePort();
    const url = `rtmp://127.0.0.1:${port}/live/main`;
    const listen = ['-v', 'error', '-listen', '1', '-i', url, '-c', 'copy', at('got.flv')];
    const platform = spawn('ffmpeg', listen, { stdio: 'ignore' });
    // Listens for the exit from the start, so that it can't be missed while the player is still
    // running.
    const gone = once(platform, 'exit');
    const ended = Promise.withResolvers<string>();
    const player = createPlayer({
      tools: { programs, ffmpeg: () => FFMPEG },
      url: () => url,
      folder,
      isTaken: async () => false,
      t: text => text,
      onState: () => {},
      onItem: () => {},
      onEnd: (why, error) => ended.resolve(error || why),
    });
    // The other profile gives this file different H.264 settings, so the joints have to carry that
    // change too.
    const loud = make('loud.mp4', true, 2, '-profile:v', 'baseline');
    const silent = make('silent.mp4', false, 1.5);
    const items = [silent, { ...loud, trimIn: 1 }, silent, loud];
    player.start(items, { loop: false, shuffle: false });
    expect(await ended.promise).toBe('ended');
    // The recording is complete once the listening FFmpeg has exited.
    await gone;

    // Scaled to one gray pixel, a frame is one byte, so the index in this buffer is the frame
    // number at 30 per second.
    const picture = decoded('-vf', 'fps=30,scale=1:1,format=gray', '-f', 'rawvideo');
    const sound = decoded('-af', 'aresample=48000:async=1000', '-ac', '1', '-f', 's16le');
    // Finds where quiet turns to loud or back, in seconds. Before the first frame it counts as
    // quiet.
    const changes = (count: number, isLoud: (index: number) => boolean) =>
      Array.from({ length: count }, (_, index) => index)
        .filter(index => isLoud(index) !== (index > 0 && isLoud(index - 1)))
        .map(index => index / 30);
    const seen = changes(picture.length, frame => picture[frame]! > 128);
    // One frame lasts 48000 / 30 = 1600 samples of two bytes, which is 3200 bytes, so sound and
    // picture share the same index.
    const heard = changes(Math.floor(sound.length / 3200), frame => {
      const samples = Array.from({ length: 1600 }, (_, at) =>
        Math.abs(sound.readInt16LE(frame * 3200 + at * 2)),
      );
      return Math.max(...samples) > 1000;
    });
    // Dark for 1.5 seconds, white for 1, dark for 1.5 and white for 2 makes three changes, near
    // 1.5, 2.5 and 4 seconds.
    expect(seen).toHaveLength(3);
    // A tenth of a second is three frames. If a change is missing in the sound, the difference is
    // NaN and the check fails as well.
    for (const [index, at] of seen.entries()) expect(Math.abs(at - heard[index]!)).toBeLessThan(0.1);
  });
});
