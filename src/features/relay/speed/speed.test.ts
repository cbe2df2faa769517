/*
 * Pins down the arithmetic behind the speed page: bitrate advice, counting of copies, rounding,
 * ping and request sizes. The functions are called directly, so no network or clock is needed.
 */
import { expect, test } from 'vitest';
import { adviceNote, adviceText, bitrateAdvice, mbpsText, uploads } from './advice.ts';
import { nextSize, pingOf } from './measure.ts';

// 20 Mbps leave 15,000 kbps after the spare quarter, or 5,000 for each of three copies. 3.1 Mbps
// leave 2,325, cut to nine steps of 250. Both 0 and NaN copies count as one.
test.each([
  [20, 1, '15,000', "Room for 6,000 kbps, Twitch's usual top.", 'muted'],
  [20, 3, '5,000', 'Your upload carries 3 copies of your stream. A quarter stays spare.', 'muted'],
  [3.1, 1, '2,250', 'Leaves a quarter of your upload spare.', 'warning'],
  [30, 0, '20,000+', "Room for 6,000 kbps, Twitch's usual top.", 'muted'],
  [0.9, Number.NaN, '500', 'Leaves a quarter of your upload spare.', 'warning'],
  [0.3, 1, '0', 'Leaves a quarter of your upload spare.', 'warning'],
])('an upload of %s Mbps for %s copies lets each have %s kbps', (mbps, copies, shown, text, tone) => {
  const kbps = bitrateAdvice(mbps, copies);
  expect([adviceText(kbps), adviceNote(kbps, copies)]).toEqual([shown, { text, tone }]);
});

test('every stream that leaves this PC counts: both canvases, and what OBS streams to a platform itself', () => {
  const place = (platform: string, feed = 'main', state = 'idle') => ({
    platform,
    feed,
    state,
    enabled: true,
  });
  // Four places but three copies: the retired one isn't counted.
  const destinations = [
    place('youtube'),
    place('kick'),
    place('tiktok', 'vertical'),
    place('mixer', 'main', 'retired'),
  ];
  const count = (sendOneCopy: boolean, direct: string[], more: object[] = []) =>
    uploads({ can: { sendOneCopy }, destinations: [...destinations, ...more], direct } as never);
  // YouTube is already among the destinations, so streaming there directly adds nothing; Twitch
  // isn't, and adds one.
  expect([count(false, []), count(false, ['twitch']), count(false, ['youtube'])]).toEqual([3, 4, 3]);
  // With one copy for each feed, main and vertical make 2. A direct stream then counts even if its
  // platform is listed.
  expect([count(true, []), count(true, ['twitch'], [place('twitch', 'main', 'by_obs')])]).toEqual([2, 3]);
});

test('speeds are shown as exactly as they are known', () => {
  // The choice is made before rounding: 9.96 is below 10 and keeps its decimal.
  expect([9.96, 10.04, 3.14].map(mbpsText)).toEqual(['10.0', '10', '3.1']);
});

// Sorted, the second row is 40, 50, 60, 90. The upper middle is 60, and the distances 20, 10, 0
// and 30 average 15.
test.each([
  [[70, 40, 50], { ms: 50, jitter: 10 }],
  [[90, 40, 60, 50], { ms: 60, jitter: 15 }],
])('pings of %o', (times, ping) => expect(pingOf(times)).toEqual(ping));

test('a request is as large as the last one was fast', () => {
  // 0.01 seconds count as 0.05, hence twenty times the size. Five seconds would give about 102
  // KiB, which is raised to the least size.
  const half = 512 * 1024;
  expect([nextSize(half, 0.01), nextSize(half, 5), nextSize(half, 0.5)]).toEqual([
    10 * 1024 * 1024,
    256 * 1024,
    1024 * 1024,
  ]);
});
