import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RelayDestination, sanitize } from '#shared/relay/destinations.ts';
import { t } from '../../../../src/i18n/node.ts';
import type { Programs } from '../../../lib/programs.ts';
import { createPusher } from './index.ts';

const FEED = 'rtmp://127.0.0.1:9/live/main';
type Job = Parameters<Programs['run']>[2];

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A pusher whose FFmpeg says and does what the test wants. */
function startPusher(fields: Partial<RelayDestination> = {}, { hasInput = false } = {}) {
  let taken = 0;
  const jobs: (Job & { args: readonly string[]; ended: boolean })[] = [];
  const events: string[] = [];
  const pusher = createPusher({
    destination: sanitize([{ id: 'one', platform: 'twitch', key: 'hush-hush', ...fields }])[0]!,
    inputUrl: FEED,
    hasInput: async () => hasInput,
    video: () => 'H264',
    ffmpeg: 'ffmpeg',
    programs: {
      run(_program, args, job) {
        const started = { ...job, args, ended: false };
        jobs.push(started);
        return {
          pid: jobs.length,
          async end() {
            started.ended = true;
          },
        };
      },
    },
    hide: () => null,
    probe: async () => null,
    sourceName: () => 'OBS',
    t,
    onChange() {},
    onEvent: event => void events.push(event),
  });
  pusher.start();
  const last = () => jobs.at(-1)!;
  const sends = (bytes: number) => last().onLine?.(`total_size=${bytes}`);
  return {
    pusher,
    jobs,
    events,
    last,
    sends,
    /** The platform takes the stream for some seconds. */
    goesLive() {
      for (let bytes = 1; bytes < 11; bytes++) {
        sends(bytes);
        vi.advanceTimersByTime(500);
      }
    },
    /** Seconds of the stream, and how long it takes for them. */
    takes(streamS: number, timeS = streamS) {
      for (let step = 0; step < timeS * 2; step++) {
        vi.advanceTimersByTime(500);
        taken += streamS / timeS / 2;
        sends(taken * 1000);
        last().onLine?.(`out_time_us=${Math.round(taken * 1_000_000)}`);
      }
    },
    fails(words: string) {
      for (const line of words ? [words] : []) last().onErrorLine?.(line);
      last().onEnd({ code: words ? 1 : 0 });
    },
    /** Until the next try begins. */
    waitS() {
      const waits = pusher.status().nextRetryAt - Date.now();
      vi.advanceTimersByTime(waits);
      return waits / 1000;
    },
  };
}

test('the waits grow with each failure, and start over once it has been live for a minute', () => {
  const { pusher, fails, sends, goesLive, waitS, events } = startPusher();
  const waits = [];
  for (let round = 0; round < 6; round++) {
    fails('Connection refused');
    waits.push(waitS());
  }
  expect(waits).toEqual([2, 5, 10, 20, 30, 30]);
  expect(events).toEqual(['refused']);

  for (let sent = 1; sent < 6; sent++) {
    sends(sent * 100);
    vi.advanceTimersByTime(21_000);
  }
  fails('Broken pipe');
  expect(pusher.status()).toMatchObject({ state: 'reconnecting', attempt: 1, wasLive: true });
  expect(waitS()).toBe(2);
  goesLive();
  expect(events).toEqual(['refused', 'live', 'dropped', 'reconnected']);
});

test('it gives up a key that was rejected three times in a row; a mere hang-up neither counts nor breaks the row', () => {
  const { pusher, jobs, fails, waitS, events } = startPusher();
  const rejected = 'Server error: invalid stream key';
  for (const words of [rejected, 'Operation timed out', rejected, rejected, 'End of file', rejected]) {
    expect(pusher.status().state).toBe('connecting');
    fails(words);
    if (words !== rejected || pusher.status().state !== 'failed') waitS();
  }
  expect(pusher.status()).toMatchObject({ state: 'failed', nextRetryAt: 0, error: { kind: 'key_rejected' } });
  expect(events).toEqual(['refused', 'failed']);
  vi.advanceTimersByTime(120_000);
  expect(jobs).toHaveLength(6);
});

test('Facebook’s video counts as ended after six hang-ups and three minutes', () => {
  const { pusher, fails, goesLive, waitS } = startPusher({ platform: 'facebook' });
  goesLive();
  fails('Broken pipe');
  let hangups = 0;
  while (pusher.status().state !== 'failed') {
    waitS();
    fails('Broken pipe');
    hangups++;
  }
  expect(pusher.status().error?.kind).toBe('fb_ended');
  expect(hangups).toBeGreaterThanOrEqual(6);
});

test('a platform that takes nothing is left after half a minute, and what the old program says is not heard', () => {
  const { pusher, jobs, sends, goesLive, last, events } = startPusher();
  goesLive();
  sends(100);
  for (let second = 0; second < 36; second++) {
    vi.advanceTimersByTime(1000);
    if (jobs.length === 1 && pusher.status().state === 'live') sends(100);
  }
  expect(jobs[0]!.ended).toBe(true);
  expect(pusher.status().error).toMatchObject({ kind: 'timeout', message: 'Twitch stopped answering.' });
  expect(events).toEqual(['live', 'dropped']);
  pusher.stop();
  expect(last().ended).toBe(true);
  vi.advanceTimersByTime(60_000);
  expect(pusher.status()).toMatchObject({ state: 'stopped', nextRetryAt: 0 });
});

test('the end of the stream is no failure of the platform', () => {
  const { fails, waitS, events, pusher, last, goesLive } = startPusher();
  for (let round = 0; round < 3; round++) {
    fails('');
    waitS();
  }
  expect(events).toEqual([]);

  // Nor is it after the complaints with which FFmpeg joins a running stream.
  last().onErrorLine?.('[h264 @ 0x5] decode_slice_header error');
  goesLive();
  last().onErrorLine?.(`${FEED}: Input/output error`);
  fails('');
  expect(events).toEqual(['live']);
  expect(pusher.status().error?.message).toBe('Lost the stream from OBS.');
});

test('a program that something on this PC has ended says nothing of the platform', () => {
  const { pusher, last, goesLive, waitS } = startPusher();
  const killed = { state: 'reconnecting', error: { kind: 'killed' } };
  goesLive();
  last().onErrorLine?.('[flv @ 0x5] Application provided invalid timestamps');
  last().onEnd({ code: null });
  expect(pusher.status()).toMatchObject(killed);
  waitS();
  goesLive();
  // On Windows.
  last().onEnd({ code: 1 });
  expect(pusher.status()).toMatchObject(killed);
});

test('a dead line is left at its first failed write, and shows no rate until then', () => {
  const { pusher, jobs, goesLive, sends, last, events } = startPusher();
  goesLive();
  sends(1_000_000);
  expect(pusher.status().kbps).toBeGreaterThan(0);
  vi.advanceTimersByTime(5000);
  expect(pusher.status()).toMatchObject({ state: 'live', kbps: 0 });
  last().onErrorLine?.('av_interleaved_write_frame(): Connection timed out');
  expect(jobs[0]!.ended).toBe(true);
  expect(pusher.status()).toMatchObject({ state: 'reconnecting', error: { kind: 'timeout' } });
  expect(events).toEqual(['live', 'dropped']);
});

test('a platform that soon refuses each try was never live, and only one that was called gone is live again', () => {
  const { sends, fails, waitS, goesLive, events } = startPusher();
  for (let round = 0; round < 4; round++) {
    sends(100);
    vi.advanceTimersByTime(2000);
    sends(200);
    fails('Broken pipe');
    waitS();
  }
  expect(events).toEqual(['refused']);
  goesLive();
  // OBS ends and comes back.
  fails('');
  waitS();
  goesLive();
  expect(events).toEqual(['refused', 'live']);
});

test('a platform that the upload brings less than the stream has is late, and dropped when that cuts it off', async () => {
  const { pusher, takes, last, events } = startPusher({}, { hasInput: true });
  takes(20);
  takes(20, 28);
  expect(pusher.status()).toMatchObject({ state: 'live', behindMs: 0 });
  takes(10, 20);
  expect(pusher.status().behindMs).toBe(18_000);
  takes(22, 6);
  expect(pusher.status().behindMs).toBe(0);
  takes(5, 25);
  last().onEnd({ code: 0 });
  await vi.advanceTimersByTimeAsync(0);
  expect(pusher.status()).toMatchObject({ state: 'reconnecting', behindMs: 0, error: { kind: 'cut_off' } });
  expect(events).toEqual(['live', 'dropped']);
});

test('who is late when the stream ends still gets its last words', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  const inTime = startPusher();
  inTime.takes(20);
  inTime.pusher.finish();
  expect(inTime.last().ended).toBe(true);

  const late = startPusher();
  late.takes(20);
  late.takes(20, 40);
  late.pusher.finish();
  late.takes(30, 10);
  expect(late.last().ended).toBe(false);
  late.last().onEnd({ code: 0 });
  expect(late.events).toEqual(['live']);

  const dead = startPusher();
  dead.takes(20);
  dead.takes(20, 40);
  dead.pusher.finish();
  vi.advanceTimersByTime(36_000);
  expect(dead.last().ended).toBe(true);
  expect(dead.events).toEqual(['live']);

  const stopped = startPusher();
  stopped.takes(20);
  stopped.takes(20, 40);
  stopped.pusher.finish();
  stopped.pusher.stop();
  expect(stopped.last().ended).toBe(true);
});

test('another input takes over while the platform stays live', () => {
  const { pusher, jobs, sends, goesLive, fails, events } = startPusher();
  goesLive();
  pusher.setInput('/clips/brb.mp4');
  expect([jobs[0]!.ended, jobs.length, pusher.status().state]).toEqual([true, 2, 'live']);
  expect(jobs[1]!.args).toContain('/clips/brb.mp4');
  sends(50);
  expect(events).toEqual(['live']);
  fails('Broken pipe');
  expect(events).toEqual(['live', 'dropped']);
});

test('the key stands in no line of the log and in no status', () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  const { pusher, fails } = startPusher();
  fails('rtmps://a.example/app/hush-hush: Input/output error');
  expect(log).toHaveBeenCalled();
  expect(JSON.stringify([log.mock.calls, pusher.status()])).not.toContain('hush-hush');
});
