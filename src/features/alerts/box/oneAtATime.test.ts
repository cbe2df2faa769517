/*
 * Checks the order and the timing of alerts that follow each other, by running the presenter on a
 * fake clock. `watch` builds one whose `draw` writes down what appears and after how many
 * milliseconds; the tests add events and compare that log.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PlatformEvent } from '#shared/records.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import { createOneAtATime } from './oneAtATime.ts';

beforeEach(() => {
  // Fakes Date as well as the timers, so the times in the log are exact.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

function watch(durationMs = 1000) {
  const start = Date.now();
  const drawn: string[] = [];
  const presenter = createOneAtATime({
    lookFor: () => ({ ...DEFAULTS.settings.alertBoxOverlay, durationMs }),
    draw(card) {
      const what = card ? `${card.event.user}${card.isExiting ? ' leaves' : ''}` : 'nothing';
      drawn.push(`${what} ${Date.now() - start}`);
    },
    onShow() {},
  });
  // Without `usd` the price is unknown, which is not the same as 0.01.
  const add = (user: number, replace = false, type = 'follow', usd?: number) =>
    presenter.present({ kind: 'event', type, user: String(user), money: { usd } } as PlatformEvent, {
      replace,
    });
  return { presenter, drawn, add };
}

/** Who came on screen, in their order. */
const shown = (drawn: readonly string[]) => drawn.flatMap(line => /^\d+(?= \d)/.exec(line) ?? []).join();

test('alerts follow each other, and of ten at once the last is lost', () => {
  const { drawn, add } = watch(500);
  for (let user = 1; user <= 10; user++) add(user);
  vi.runAllTimers();
  // The 500 asked for is raised to the shortest stay of 1000; then come 320 for the way out and a
  // pause of 150.
  expect(drawn.slice(0, 4)).toEqual(['1 0', '1 leaves 1000', 'nothing 1320', '2 1470']);
  expect(shown(drawn)).toBe('1,2,3,4,5,6,7,8,9');
});

test('whoever paid goes ahead of followers, who lose their place, and loses none to anybody', () => {
  const { drawn, add } = watch();
  for (let user = 1; user <= 12; user++) add(user);
  for (let user = 13; user <= 21; user++) add(user, false, user % 2 ? 'kofi_tip' : 'cheer');
  vi.runAllTimers();
  // One is on screen and eight wait. The eight who paid first push out all waiting followers; 21
  // finds only paid ones and is refused.
  expect(shown(drawn)).toBe('1,13,14,15,16,17,18,19,20');
});

test('roses all evening leave room for whoever gives a dollar or more, or what has no known price', () => {
  const { drawn, add } = watch();
  for (let user = 1; user <= 12; user++) add(user, false, 'gift', 0.01);
  add(13, false, 'kofi_tip', 50);
  add(14, false, 'gift', 0.99);
  add(15, false, 'gift', 0);
  add(16, false, 'cheer', 1);
  vi.runAllTimers();
  // 13, 15 and 16 take the places of 7, 8 and 9. At 0.99, 14 still counts as free and finds no
  // room.
  expect(shown(drawn)).toBe('1,13,15,16,2,3,4,5,6');
});

test('an alert that comes between two others waits behind them', () => {
  const { drawn, add } = watch();
  add(1);
  add(2);
  // Falls into the pause: the first is gone at 1320 and the second due at 1470. The screen is
  // empty, yet 3 may not jump in.
  vi.advanceTimersByTime(1400);
  add(3);
  vi.runAllTimers();
  expect(shown(drawn)).toBe('1,2,3');
});

test('a replacing alert shows at once, and a cleared chat leaves nothing behind', () => {
  const { presenter, drawn, add } = watch();
  add(1);
  add(2);
  vi.advanceTimersByTime(500);
  add(3, true);
  // One millisecond before 3 would begin to leave.
  vi.advanceTimersByTime(999);
  expect(drawn).toEqual(['1 0', '3 500']);
  add(4);
  presenter.clear();
  vi.runAllTimers();
  expect(drawn).toEqual(['1 0', '3 500', 'nothing 1499']);
});
