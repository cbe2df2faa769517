/*
 * Checks which slot a record sounds in and when a player stays silent. A player remembers what it
 * has heard, so each test makes its own and moves the fake clock between calls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ShownMessage } from '#shared/contract/hub.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { normalize } from '../../../desktop/platforms/normalize.ts';
import { chimeKindOf, createChimePlayer } from './chimes.ts';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

const { chatSounds } = DEFAULTS.settings;
/**
 * With every slot on, silence comes from the other rules; firstTime would also fall back to
 * message if it were off.
 */
const ALL_ON = {
  ...chatSounds,
  chimes: Object.fromEntries(
    Object.entries(chatSounds.chimes).map(([slot, chime]) => [slot, { ...chime, enabled: true }]),
  ) as typeof chatSounds.chimes,
};
const record = (fields: object) =>
  ({ platform: 'tiktok', user: 'Ann', text: 'hi', ...fields }) as ShownMessage;
const event = (type: string, fields = {}) => normalize(record({ kind: 'event', type, ...fields }));

test.each([
  [event('gift'), 'gift'],
  [event('join'), 'activity'],
  [event('join', { platform: 'twitch' }), 'event'],
  [record({}), 'message'],
  [record({ firstTimeChatter: true }), 'firstTime'],
  [record({ echoGroup: 'own line' }), null],
])('each record sounds in its slot', (message, slot) => {
  expect(chimeKindOf(message, ALL_ON.chimes)).toBe(slot);
});

// Silent repeats renew the 20 seconds too, so gifts 15 seconds apart stay one run. The last 15
// plus 5 more reach the limit, which no longer counts as a repeat.
test('a run of one gift sounds once, and starts again after a pause', () => {
  const play = vi.fn();
  const ring = createChimePlayer(play);
  const rose = event('gift', { giftName: 'Rose' });
  for (let gift = 0; gift < 5; gift++) {
    ring(rose, ALL_ON);
    vi.advanceTimersByTime(15_000);
  }
  expect(play).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(5000);
  expect(ring(rose, ALL_ON)).toBe('gift');
  expect(play).toHaveBeenLastCalledWith('coin', 0.35, '');
});

test('what the streamer sends to several chats sounds once', () => {
  const ring = createChimePlayer(() => {});
  const copy = record({ echoGroup: 'echo-1', automatedEcho: false });
  expect(ring(copy, ALL_ON)).toBe('message');
  // A minute is far beyond the 80 ms gap, so only the copy check can silence the second one.
  vi.advanceTimersByTime(60_000);
  expect(ring(copy, ALL_ON)).toBeNull();
});

test('a lively chat does not become one long noise, and what is off stays silent', () => {
  const play = vi.fn();
  const ring = createChimePlayer(play);
  for (let line = 0; line < 10; line++) {
    ring(record({}), ALL_ON);
    vi.advanceTimersByTime(20);
  }
  // Lines come every 20 ms from 0 to 180 and chimes need 80 ms between them, so those at 0, 80 and
  // 160 sound.
  expect(play).toHaveBeenCalledTimes(3);
  expect(ring(record({}), chatSounds)).toBeNull();
});

// Gaps are measured with performance.now; by the time of day the difference would be negative
// here, and so count as too short.
test('chat sounds go on when the PC sets its clock back', () => {
  const ring = createChimePlayer(() => {});
  ring(record({}), ALL_ON);
  vi.setSystemTime(Date.now() - 3_600_000);
  vi.advanceTimersByTime(1000);
  expect(ring(record({}), ALL_ON)).toBe('message');
});
