/*
 * Checks the order, the timing and the limits of the queue that alerts of several players share.
 * Each alert writes its name and the milliseconds since the start when it is shown, so one list
 * proves both order and time. The clock is a fake one, which lets long queues run through at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAlertQueue, disposeAlertQueue, getAlertQueue, peekAlertQueue } from './alertBus.ts';

beforeEach(() => {
  // This also replaces Date, so the noted times are exact.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/** A queue whose alerts note when they were shown. */
function watchedQueue(queue = createAlertQueue()) {
  const start = Date.now();
  const shown: string[] = [];
  const add = (name: string, options: Partial<Parameters<typeof queue.enqueue>[1]> = {}) =>
    queue.enqueue(() => shown.push(`${name} ${Date.now() - start}`), {
      source: name[0]!,
      durationMs: 1000,
      ...options,
    });
  return { queue, shown, add };
}

test('alerts of all players take turns in the order in which they came', () => {
  const { shown, add } = watchedQueue();
  for (const name of ['a1', 'b1', 'a2']) add(name);
  // With nothing else on show, the first alert appears within enqueue itself, before a timer has
  // run.
  expect(shown).toEqual(['a1 0']);
  vi.runAllTimers();
  // Each turn lasts its hold of 1000 plus a pause of 250.
  expect(shown).toEqual(['a1 0', 'b1 1250', 'a2 2500']);
});

// With the pause of 250 taken off, 0, a missing hold and a text give 5000, while 100 and -5 are
// raised to 500.
test.each([
  [0, 5250],
  [undefined, 5250],
  ['soon', 5250],
  [100, 750],
  [-5, 750],
])('a hold of %s lets the next one in after %i ms', (durationMs, next) => {
  const { shown, add } = watchedQueue();
  add('a1', { durationMs });
  add('a2');
  vi.runAllTimers();
  expect(shown[1]).toBe(`a2 ${next}`);
});

test('each player may let eight wait, whatever the others do', () => {
  const { queue, add } = watchedQueue();
  // This one is shown at once and doesn't count among the eight that wait.
  add('a0');
  for (let index = 1; index <= 8; index++) expect(add(`a${index}`)).toBe(true);
  expect(add('a9')).toBe(false);
  expect(add('b1')).toBe(true);
  expect(add('c1', { max: 0 })).toBe(false);
  queue.clearQueue('a');
  // Only b1 is left: c1 was refused, and those of player a are cleared.
  expect(queue.size).toBe(1);
  queue.stop();
});

test('a tip goes ahead of a crowd of followers, and never takes the place of another player', () => {
  const { shown, add } = watchedQueue();
  add('b0');
  for (let index = 1; index <= 8; index++) add(`a${index}`, { isFree: true });
  for (let index = 1; index <= 8; index++) add(`b${index}`, { isFree: true });
  // The tip isn't free, so it goes before a1 and pushes out a8. The free a9 finds the player's
  // places full and is refused.
  expect([add('a$'), add('a9', { isFree: true })]).toEqual([true, false]);
  vi.runAllTimers();
  const order = shown.map(line => line.split(' ')[0]).join(' ');
  expect(order).toBe('b0 a$ a1 a2 a3 a4 a5 a6 a7 b1 b2 b3 b4 b5 b6 b7 b8');
});

test('a replacing alert ends its own player at once, and lets another one finish', () => {
  const { shown, add } = watchedQueue();
  for (const name of ['a1', 'a2', 'b1']) add(name);
  // Ends a1 at time 0 and drops the waiting a2, but leaves b1 in the queue.
  add('a3', { replace: true });
  vi.advanceTimersByTime(1250);
  // By now b1 is on show, so a4 waits for its end at 2500.
  add('a4', { replace: true });
  vi.runAllTimers();
  expect(shown).toEqual(['a1 0', 'a3 0', 'b1 1250', 'a4 2500']);
});

test('an alert that fails holds its turn, and a closed queue shows nothing more', () => {
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  const { queue, shown, add } = watchedQueue(getAlertQueue());
  queue.enqueue(
    () => {
      throw new Error('broken');
    },
    { source: 'a', durationMs: 1000 },
  );
  add('b1');
  add('b2');
  // The broken alert still takes its full 1250, after which b1 is shown. Closing the queue then
  // keeps b2 from appearing.
  vi.advanceTimersByTime(1250);
  disposeAlertQueue();
  vi.runAllTimers();
  expect(warned).toHaveBeenCalledOnce();
  expect(shown).toEqual(['b1 1250']);
  expect(peekAlertQueue()).toBeNull();
});
