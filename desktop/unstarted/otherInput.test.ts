/*
 * Drives the main feed's replacement clip with faked FFmpeg lines and a faked clock. The tests
 * call look as the relay would, feed lines to the newest watch job, and compare the files sent,
 * the events and the health that result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Programs } from '../lib/programs.ts';
import { createOtherInput } from './otherInput.ts';

type Job = Parameters<Programs['run']>[2];

beforeEach(() => {
  // Date is faked too, so time stands still between calls and durations can be compared exactly.
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => void vi.useRealTimers());

/** A main feed that is watched by an FFmpeg that says what the test wants. */
function open() {
  const jobs: Job[] = [];
  const sent: string[] = [];
  const events: string[] = [];
  const input = createOtherInput({
    programs: {
      run(_program, _args, job) {
        jobs.push(job);
        return { pid: 1, end: async () => {} };
      },
    },
    ffmpeg: () => 'ffmpeg',
    readUrl: () => 'rtmp://127.0.0.1:9/live/main',
    send: file => void sent.push(file),
    isActive: () => true,
    isFromObs: () => true,
    onEvent: event => void events.push('why' in event ? `${event.type} ${event.why}` : event.type),
    onChange() {},
  });
  // Speaks to the latest job, since a restarted watch adds a new one.
  const says = (line: string) => jobs.at(-1)!.onErrorLine?.(line);
  return { input, jobs, sent, events, says };
}

test('a picture that hangs gives way to the clip until it moves again', () => {
  const { input, sent, events, says } = open();
  // 5 is raised to the shortest wait of 10 seconds.
  input.setBackup('/clip.mp4', 5);
  input.look(true);
  says('[freezedetect @ 0x1] lavfi.freezedetect.freeze_start: 12.3');
  // The freeze is dated back by the 10 seconds FFmpeg waits before telling, so the next look finds
  // 10,000 ms gone and sends the clip at once.
  expect(Date.now() - input.health().frozenSince).toBe(10_000);
  input.look(true);
  says('[freezedetect @ 0x1] lavfi.freezedetect.freeze_end: 40');
  expect([sent, input.health().frozenSince]).toEqual([['/clip.mp4', ''], 0]);
  expect(events).toEqual([
    'relay_feed_frozen',
    'relay_backup_on frozen',
    'relay_feed_unfrozen',
    'relay_backup_off moving',
  ]);
});

test('a watch that ends says nothing of the picture any more, and begins anew', () => {
  const { input, jobs, events, says } = open();
  input.look(true);
  says('[silencedetect @ 0x1] silence_start: 3');
  // The end of the program clears the silence, which tells of sound again, and sets a restart for
  // 3000 ms later.
  jobs[0]!.onEnd({ code: 1 });
  expect([events, input.health().silentSince]).toEqual([['relay_feed_silent', 'relay_feed_sound'], 0]);
  vi.advanceTimersByTime(3000);
  // The address is unchanged, so this look starts no third job.
  input.look(true);
  expect(jobs).toHaveLength(2);
  input.look(false);
  vi.advanceTimersByTime(10_000);
  expect(jobs).toHaveLength(2);
});

test('a break keeps its clip while the picture hangs, and ends with the stream', () => {
  const { input, sent, says } = open();
  input.setBackup('/clip.mp4', 10);
  // A break without a clip is refused, and ending one that never began changes nothing.
  expect([input.setPaused(true), input.setPaused(false)]).toEqual([false, false]);
  input.look(true);
  expect(input.setPaused(true, '/break.mp4')).toBe(true);
  says('freezedetect.freeze_start');
  // The backup begins here but sends no file, as the break's clip is already on. It then keeps
  // that clip running when the break ends, until the picture moves.
  input.look(true);
  input.setPaused(false);
  expect(sent).toEqual(['/break.mp4']);
  says('freezedetect.freeze_end');
  expect(sent.at(-1)).toBe('');
  input.setPaused(true, '/break.mp4');
  input.sessionEnded();
  expect([input.health().pausedSince, input.file()]).toEqual([0, '']);
  input.reset();
});
