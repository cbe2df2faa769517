/*
 * Drives the clip watcher with fake timers and a `helix` made here, which records the window of
 * each question and answers from `clips`. Each test changes `status`, `ahead` or the system time,
 * lets the timers run, and then looks at which clips were told and how far back was asked.
 * Everything is set afresh before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlatformEvent } from '#shared/records.ts';
import { createTwitchClips } from './twitchClips.ts';

const MINUTE = 60_000;
let clips: { id: string; created_at: string; title?: string; creator_name?: string }[];
let status: number;
/** The window of each question, in seconds before it was asked. */
let windows: [seconds: number, first: string][];
let told: PlatformEvent[];
let watcher: ReturnType<typeof createTwitchClips>;
/** How far this PC's clock is ahead. */
let ahead: number;

const clip = (id: string, secondsAgo = 0) =>
  clips.push({ id, created_at: new Date(Date.now() - secondsAgo * 1000).toISOString() });
const ids = () => told.map(({ clipId }) => clipId);

beforeEach(() => {
  vi.useFakeTimers();
  [clips, status, windows, told, ahead] = [[], 200, [], [], 0];
  watcher = createTwitchClips({
    async helix(_client, _token, path) {
      const query = new URLSearchParams(path.split('?')[1]);
      const from = query.get('started_at')!;
      windows.push([(Date.now() - Date.parse(from)) / 1000, query.get('first')!]);
      // Status 0 plays an unreachable Twitch, which throws instead of answering.
      if (status === 0) throw new Error('ECONNREFUSED');
      // Text comparison is enough for the times, as both sides come from `toISOString`.
      return {
        status,
        body: { data: clips.filter(({ created_at }) => created_at >= from) },
        at: Date.now() - ahead,
      };
    },
  });
  watcher.start({ clientId: 'c', userId: '1', getToken: () => 'key', onEvent: event => told.push(event) });
});
afterEach(() => {
  // Stops the pending poll while the fake timers still hold it.
  watcher.close();
  vi.useRealTimers();
});

test('tells each new clip once, oldest first, and none from before', async () => {
  clip('before', 5);
  await vi.advanceTimersByTimeAsync(10_000);
  // Put in newest first, so that only sorting by time gives the expected order. The clip without
  // an id is never told.
  clip('second', 1);
  clip('first', 3);
  clips.push({ id: '', created_at: new Date().toISOString() });
  await vi.advanceTimersByTimeAsync(30_000);
  expect(ids()).toEqual(['first', 'second']);
  expect(told[0]).toMatchObject({ type: 'clip', user: 'Someone', userName: '', value: '' });
  // 10 seconds since the last good poll and 60 of looking back. Up to 80 seconds asks for 20
  // clips, anything longer for 50.
  expect(windows.at(-1)).toEqual([70, '20']);
});

test('after an outage it catches up, but never further than a quarter of an hour', async () => {
  await vi.advanceTimersByTimeAsync(10_000);
  status = 0;
  await vi.advanceTimersByTimeAsync(5 * MINUTE);
  // 10, then 20, 40, 80 and 120 seconds apart.
  expect(windows).toHaveLength(6);
  status = 200;
  clip('missed', 200);
  await vi.advanceTimersByTimeAsync(2 * MINUTE);
  // The last good poll was at 10 s and the first after the outage comes at 400 s: 390 and 60 of
  // looking back make 450.
  expect(windows[6]).toEqual([450, '50']);
  expect(ids()).toEqual(['missed']);
  expect(windows.at(-1)).toEqual([70, '20']);

  status = 500;
  await vi.advanceTimersByTimeAsync(30 * MINUTE);
  // However long the trouble lasts, the window stops at 15 minutes.
  expect(windows.at(-1)).toEqual([900, '50']);
});

test('a refused key neither slows it down nor loses a clip', async () => {
  status = 401;
  await vi.advanceTimersByTimeAsync(MINUTE);
  // A 401 isn't thrown inside the poll, so the pace stays at 10 seconds: six in a minute.
  expect(windows).toHaveLength(6);
  clip('while refused', 30);
  status = 200;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ids()).toEqual(['while refused']);
});

test('a clock that is far ahead hides no clip either', async () => {
  ahead = 10 * MINUTE;
  // By Twitch's clock this is 5 seconds before the start. The first answer moves the baseline back
  // ten minutes; the next window then reaches this clip too, and only the baseline keeps it out.
  clip('before', 600 + 5);
  await vi.advanceTimersByTimeAsync(10_000);
  // Made just now, by Twitch's clock.
  clip('new', 600);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(ids()).toEqual(['new']);
});

test('a clock that is set back hides no new clip', async () => {
  // The pretended Twitch goes back along with the PC, so its answers show no difference. The clip
  // is told because each poll lowers a baseline that lies in the future to the present.
  vi.setSystemTime(Date.now() - 60 * MINUTE);
  await vi.advanceTimersByTimeAsync(10_000);
  clip('later');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ids()).toEqual(['later']);
});
