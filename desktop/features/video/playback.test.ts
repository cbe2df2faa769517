/*
 * Tests the playback with the real player but a fake library, relay and program launcher, so that
 * a test decides when a video gets ready and when a program ends. The fakes share variables that
 * beforeEach resets: `making` collects preparations that are still open, `runs` the launched
 * programs, and `told` the events in the order they came. setTimeout and Date move by
 * advanceTimersByTime, while setImmediate and the file system stay real, which is what `until`
 * relies on.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { type OutputFormat, USUAL_OUTPUT } from '#shared/relay/output.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import type { Library } from './library.ts';
import { createPlayback, type Playback } from './playback.ts';

const SMALL = { ...USUAL_OUTPUT, width: 1280, height: 720 };

let folder: string;
/**
 * `pick` reads this variable anew at each call, so a test can swap the array while a start is
 * waiting and the next round of makeReady sees the new one.
 */
let videos: RelayVideo[];
/** Made ready when the test says so. */
let making: { id: string; output?: OutputFormat; done: () => void }[];
let taken: boolean;
let isPrivate: boolean;
let runs: { onErrorLine(line: string): void; onEnd(end: { code: number }): void }[];
let told: string[];
let playback: Playback;

const video = (id: string, made: OutputFormat | null) =>
  ({ id, name: id, file: `/${id}.mp4`, seconds: 10, trimIn: 0, trimOut: 0, made }) as RelayVideo;

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  folder = mkdtempSync(join(tmpdir(), 'playback-'));
  [making, taken, isPrivate, runs, told] = [[], false, false, [], []];
  const library = {
    look: async () => {},
    pick: () => videos,
    isReady: ({ made }: RelayVideo) => made !== null,
    prepare: (id: string, output?: OutputFormat) =>
      new Promise<void>(resolve => {
        const done = () => {
          videos = videos.map(one => (one.id === id ? { ...one, made: output ?? SMALL } : one));
          resolve();
        };
        making.push({ id, output, done });
      }),
  };
  playback = createPlayback({
    tools: {
      ffmpeg: () => 'ffmpeg',
      programs: {
        run(_program, _args, job) {
          runs.push(job as never);
          return { pid: 1, end: async () => {} };
        },
      },
    },
    folder,
    url: () => 'rtmp://here',
    library: library as unknown as Library,
    titles: { tag: () => undefined, restore: () => undefined },
    target: () => USUAL_OUTPUT,
    check: async () => ({ ok: true, items: [] }),
    relay: {
      isRunning: () => true,
      isPrivate: () => isPrivate,
      isTaken: async () => taken,
      endSession: () => told.push('platforms end'),
    },
    onSession: edge => told.push(`session ${edge}`),
    emit: ({ type }) => told.push(type),
    notify: () => {},
    t: text => text,
    publish: () => {},
  });
  return () => {
    vi.useRealTimers();
    rmSync(folder, { recursive: true });
  };
});
/** Only timers stand still. */
async function until(check: () => boolean) {
  while (!check()) await new Promise(resolve => setImmediate(resolve));
}

test('a private test that begins while a video is made ready keeps it from the platforms', async () => {
  videos = [video('a', null)];
  const starting = playback.start({});
  await until(() => making.length === 1);
  // The fake check lets everything pass, so the refusal has to come from the second look at
  // isPrivate, right before player.start.
  isPrivate = true;
  making[0]?.done();
  await expect(starting).rejects.toThrow("private test hasn't ended");
  expect([runs, playback.isBusy()]).toEqual([[], false]);
});

test('a start counts from its first step on, and can be dropped', async () => {
  videos = [video('a', null)];
  const starting = playback.start({});
  await until(() => making.length === 1);
  expect(playback.status()).toMatchObject({ starting: true, playing: false });
  await expect(playback.start({})).rejects.toThrow('already playing');
  // The session is marked as dropped here, but the preparation goes on. When it is done, begin
  // returns before it reaches the player, so start answers false and no event is told.
  await playback.stop();
  making[0]?.done();
  expect(await starting).toBe(false);
  expect([runs, told, playback.isBusy()]).toEqual([[], [], false]);
});

test('what was being made for another output is made anew before it plays', async () => {
  videos = [video('a', USUAL_OUTPUT), video('b', null)];
  const starting = playback.start({});
  await until(() => making.length === 1);
  // It was on its way already.
  making[0]!.done();
  // done() has just made b fit, and this overrides it before the waiting loop can go on, since
  // promise callbacks run after the current code. The loop then finds b in 1280x720 beside a in
  // the usual output.
  videos = [video('a', USUAL_OUTPUT), video('b', SMALL)];
  await until(() => making.length === 2);
  expect([making[1], runs]).toMatchObject([{ id: 'b', output: USUAL_OUTPUT }, []]);
  making[1]!.done();
  await starting;
  // Two runs make one playing video: the sender and the program that feeds it.
  await until(() => runs.length === 2);
});

test('after OBS took over, the stream ends for the app when the feed does', async () => {
  videos = [video('a', USUAL_OUTPUT)];
  await playback.start({});
  await until(() => runs.length === 2);
  // The stream into the relay, and what plays into it.
  const [sender, player] = runs;
  player?.onErrorLine('out_time_us=1000000');
  taken = true;
  sender?.onEnd({ code: 1 });
  // The lost sender counts as a first crash, which is retried after 2000 ms. That retry finds the
  // way taken and gives up, without ending the platforms or the session.
  vi.advanceTimersByTime(2000);
  await until(() => !playback.isOn());
  expect(told).toEqual(['session start', 'video_started', 'video_item_started', 'video_ended']);
  // This look was on its way before.
  playback.onFeedEnded();
  // Now more than the 5 seconds of the hand-over have passed, so the next call ends the session.
  // The one after it must change nothing.
  vi.advanceTimersByTime(10_000);
  playback.onFeedEnded();
  playback.onFeedEnded();
  expect(told.slice(4)).toEqual(['session end']);
});

test('an end in 30 days is not now', async () => {
  videos = [video('a', USUAL_OUTPUT)];
  await playback.start({ stopAfterMin: 43_200, loop: true });
  await until(() => runs.length === 2);
  // 30 days are 2,592,000,000 ms, more than a Node timer can hold, and such a timer would fire at
  // once. endAt therefore waits a day at a time and looks again.
  vi.advanceTimersByTime(30 * 86_400_000 - 1);
  expect(playback.isOn()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(playback.isOn()).toBe(false);
  expect(told.slice(-3)).toEqual(['platforms end', 'session end', 'video_ended']);
});
