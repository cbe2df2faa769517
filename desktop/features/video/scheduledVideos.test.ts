/*
 * Tests the scheduler on a fake clock, with a store and a player that are plain variables. All
 * that it plays or says is collected in one list, so the order of events can be checked too.
 * Starting it sets a timer of 0 ms, and it then looks every 15 seconds, so nothing happens until a
 * test advances the clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { sanitizeSchedule, type VideoSchedule } from '#shared/relay/videoStartTimes.ts';
import { createScheduledVideos, type ScheduledVideos } from './scheduledVideos.ts';

/**
 * A Monday in UTC, which the weekly schedule below relies on.
 */
const EIGHT = Date.parse('2024-03-25T20:00Z');
const MINUTE = 60_000;

let schedules: VideoSchedule[];
let mustWait: boolean;
let busy: boolean;
let told: string[];
let scheduled: ScheduledVideos;

const schedule = (id: string, startAt: number, days: number[] = []) =>
  sanitizeSchedule({ id, ids: [id], startAt, days }) as VideoSchedule;

beforeEach(() => {
  vi.useFakeTimers({ now: EIGHT });
  [schedules, mustWait, busy, told] = [[], false, false, []];
  scheduled = createScheduledVideos({
    store: {
      // A getter, so the scheduler sees the list that a test assigns later.
      get relay() {
        return { videoSchedules: schedules } as never;
      },
      setRelayVideoSchedules: list => (schedules = list as VideoSchedule[]),
    },
    playback: {
      async start({ ids }) {
        // Set before the promise is returned, so a second video due in the same look already finds
        // the player busy.
        busy = true;
        told.push(`plays ${ids}`);
        return true;
      },
      isBusy: () => busy,
      noteFailure: () => {},
    },
    mustWait: () => mustWait,
    notify: text => told.push(text),
    leaveWord: text => told.push(`later: ${text}`),
    say: () => 'eight',
    t: (text, values) => text.replace('{when}', String(values?.when)),
    publish: () => {},
  });
  // Vitest runs a returned function after each test. The timer has to be cleared while the fake
  // clock is still in place.
  return () => {
    scheduled.stop();
    vi.useRealTimers();
  };
});

test('the sooner of two starts, the other is skipped, and each moves on', async () => {
  schedules = [schedule('b', EIGHT - 1), schedule('a', EIGHT - MINUTE, [1]), schedule('c', EIGHT + MINUTE)];
  scheduled.start();
  await vi.advanceTimersByTimeAsync(1000);
  // The skipped one is reported before the success, because that message waits for the start to
  // resolve.
  expect(told).toEqual([
    'plays a',
    'Your video scheduled for eight was skipped: another video was already playing.',
    'Your scheduled video went live.',
  ]);
  // The weekly one moves on seven days from its own start, 19:59, and not from the time it was
  // played. The one without days is gone.
  expect(schedules.map(({ id, startAt }) => [id, startAt - EIGHT])).toEqual([
    ['a', (7 * 24 * 60 - 1) * MINUTE],
    ['c', MINUTE],
  ]);
  busy = false;
  // A minute until it is due, and up to 15 seconds until the next look.
  await vi.advanceTimersByTimeAsync(MINUTE + 15_000);
  expect(told).toContain('plays c');
});

test('a start that the closed app missed by minutes waits for the relay', async () => {
  mustWait = true;
  // Five minutes late is within the ten allowed, so it is held instead of missed.
  schedules = [schedule('a', EIGHT - 5 * MINUTE)];
  scheduled.start();
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect([told, schedules.length]).toEqual([[], 1]);
  mustWait = false;
  scheduled.onRelay();
  await vi.advanceTimersByTimeAsync(0);
  expect([told[0], schedules.length]).toEqual(['plays a', 0]);
});

test('after ten minutes it says why: the app was closed, or the relay never came', async () => {
  schedules = [schedule('a', EIGHT - 15 * MINUTE)];
  scheduled.start();
  await vi.advanceTimersByTimeAsync(0);
  expect(told).toEqual(["later: Your scheduled video didn't start: this PC or the app was off at eight."]);
  mustWait = true;
  scheduled.add(schedule('b', EIGHT));
  // It was held from its due time on, so past ten minutes it isn't taken for one that the closed
  // app missed, and is tried although the relay is still away.
  await vi.advanceTimersByTimeAsync(11 * MINUTE);
  // The start itself finds out what is wrong.
  expect(told[1]).toBe('plays b');
});

test('a video that is gone leaves the schedules, and an empty one goes with it', () => {
  schedules = [{ ...schedule('a', EIGHT), ids: ['x', 'y'] }, schedule('y', EIGHT)];
  scheduled.forgetVideo('y');
  expect(schedules.map(({ ids }) => ids)).toEqual([['x']]);
});
