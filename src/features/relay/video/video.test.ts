/*
 * Tests the functions behind the video page, from trim times and repeat days to the playlist, and
 * the upload loop. Most cases compare fixed values. The upload test puts a small cloud in memory
 * in place of `fetch` and moves the timers on itself, so the pauses between tries cost no real
 * time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { VideoItemView, VideoPlayerStatus } from '#shared/contract/video.ts';
import { inOrder, moved, nextVideo, playlistChange } from './playlist.ts';
import { repeatDaysText, startOf, timeOfDayText } from './repeatDays.ts';
import { parseTime, typedTime } from './trimTime.ts';
import { uploadVideo } from './upload.ts';

// "1:02:00" is (1 × 60 + 2) × 60 = 3720. After a colon 59 is the most, which rules out "1:75", and
// two colons are the most, which rules out the fourth part.
test.each([
  ['1:30', 90],
  ['1:02:00', 3720],
  ['90', 90],
  [' ', 0],
  ['1:75', null],
  ['1:2:3:4', null],
  ['soon', null],
])('"%s" is %s seconds', (typed, seconds) => {
  expect(parseTime(typed)).toBe(seconds);
});

test('a trim opened and saved again stays what it was', () => {
  // 3720.9 becomes 37209 tenths: the clock part "1:02:00" and a rest of 9. 0 becomes an empty
  // text, which is read as 0 again.
  const trims = [0, 0.5, 90, 90.1, 3720.9];
  expect(trims.map(typedTime)).toEqual(['', '0:00.5', '1:30', '1:30.1', '1:02:00.9']);
  expect(trims.map(typedTime).map(parseTime)).toEqual(trims);
});

test.each([
  [[], ''],
  [[5, 4, 3, 2, 1], 'Every weekday'],
  [[6, 0], 'Every weekend'],
  [[0, 1, 6], 'Every Sunday, Monday and Saturday'],
])('%o is told as "%s"', (days, text) => {
  expect(repeatDaysText(days)).toBe(text);
});

test('a start by the clock of another zone names that zone', () => {
  // Months count from 0, so this is 3 June, 11:00 UTC: 8 in the evening in Tokyo and 4 in the
  // morning in Los Angeles.
  const startAt = Date.UTC(2026, 5, 3, 11);
  const told = ['Asia/Tokyo', 'America/Los_Angeles'].map(tz => timeOfDayText({ startAt, tz }));
  expect(told).toEqual([expect.stringMatching(/^8:00/), expect.stringMatching(/^4:00/)]);
  // This computer stands in one of them at most.
  expect(told.join()).toMatch(/GMT\+9|PDT/);
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  // In the computer's own zone the text ends after AM or PM, with no zone named.
  expect(timeOfDayText({ startAt, tz: timeZone })).toMatch(/^\S+\s[AP]M$/);
});

test('a time of day that has passed means the next such day, and never right now', () => {
  // It is 20:30 on the third, so 20:00 has passed. Every day gives the fourth, and Wednesdays
  // alone give the tenth.
  const now = new Date(2026, 5, 3, 20, 30).getTime();
  const at = (day: number, hour: number) => new Date(2026, 5, day, hour).getTime();
  expect(startOf(at(3, 20), [0, 1, 2, 3, 4, 5, 6], now)).toBe(at(4, 20));
  // The third is a Wednesday.
  expect(startOf(at(3, 20), [3], now)).toBe(at(10, 20));
  // 21:00 is still to come, so today counts. Without repeat days, a time that has passed is left
  // as it is.
  expect(startOf(at(3, 21), [3], now)).toBe(at(3, 21));
  expect(startOf(at(3, 20), [], now)).toBe(at(3, 20));
});

/**
 * The casts let these helpers fill in only the fields that the tests need.
 */
const video = (id: string, ready = true) => ({ id, name: id, ready }) as VideoItemView;
const player = (fields: Partial<VideoPlayerStatus>) =>
  ({ next: null, index: 0, shuffle: false, item: { id: 'a' }, ...fields }) as VideoPlayerStatus;
const queue = (...ids: string[]) => ids.map(id => ({ id, name: id, seconds: 1 }));

test('a list is moved, compared with what plays, and told what comes next', () => {
  expect(moved(['a', 'b', 'c'], 'c', -1)).toEqual(['a', 'c', 'b']);
  expect(moved(['a', 'b'], 'a', -1)).toEqual(['a', 'b']);
  expect(inOrder([video('a'), video('b'), video('new')], ['b', 'a']).map(({ id }) => id)).toEqual([
    'b',
    'a',
    'new',
  ]);

  const ticked = [video('b'), video('a'), video('c', false)];
  // The ready ones are b, a against a, b in the queue: another order. The one left out is c, which
  // isn't ready. With shuffle the order doesn't matter.
  expect(playlistChange(ticked, player({ queue: queue('a', 'b') }))).toMatchObject({
    isOther: true,
    leftOut: 1,
  });
  expect(playlistChange(ticked, player({ queue: queue('a', 'b'), shuffle: true })).isOther).toBe(false);

  expect(nextVideo(player({ queue: queue('a', 'b') }))?.id).toBe('b');
  expect(nextVideo(player({ queue: queue('a') }))).toBeNull();
  expect(nextVideo(player({ queue: queue('a', 'b'), next: queue('c', 'd') }))?.id).toBe('c');
  // On the last place nothing follows, unless the loop leads back to the first, b.
  const last = { queue: queue('b', 'a'), index: 1 };
  expect(nextVideo(player(last))).toBeNull();
  expect(nextVideo(player({ ...last, loop: true }))?.id).toBe('b');
});

afterEach(() => void vi.useRealTimers());

test('a broken upload goes on where it stopped, and one that gets nowhere ends', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  // Makes pieces of 8, 8 and 4 MB.
  const size = 20 * 1024 * 1024;
  const file = new File([new Uint8Array(size)], 'long.mp4');
  /** What the cloud has; it loses the line once. */
  let received = 0;
  let breaks = 1;
  let isStuck = false;
  const sent: string[] = [];
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    sent.push(`${method} ${address.replace(/^.*\/videos/, '')}`);
    if (method === 'PUT') {
      // The first piece doesn't use up the break, as nothing has been received yet; the second one
      // fails once.
      if (received > 0 && breaks-- > 0) throw new TypeError('network');
      if (!isStuck) received += (body as Blob).size;
      return Response.json({ received });
    }
    return Response.json(address.endsWith('/videos') ? { upload: { id: 'u', received } } : { received });
  });
  const run = async () => {
    const upload = uploadVideo(file, () => {}).catch((error: Error) => error.message);
    // Longer than all the pauses together: 1.5 s and 3 s, as the third failure in a row ends the
    // upload.
    await vi.advanceTimersByTimeAsync(60_000);
    return upload;
  };
  await run();
  const piece = 8 * 1024 * 1024;
  expect(sent).toEqual([
    'POST ',
    'PUT /u/chunk?offset=0',
    `PUT /u/chunk?offset=${piece}`,
    'GET /u/upload',
    `PUT /u/chunk?offset=${piece}`,
    `PUT /u/chunk?offset=${2 * piece}`,
    'POST /u/done',
  ]);
  received = piece;
  // The second run starts at 8 MB and is told 8 MB after each piece, so it gets no further and
  // gives up.
  isStuck = true;
  expect(await run()).toMatch(/upload stopped/);
  vi.unstubAllGlobals();
});
