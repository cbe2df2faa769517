/*
 * Checks when slices get drawn, with display frames replaced by timers of 16 ms. The frame queue
 * is tested by itself first, then through two slices that share the page's queue.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createSlices, displayFrames } from './slice.ts';

const FRAME_MS = 16;

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, FRAME_MS));
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

// The numbers are what a draw costs and the rest that must follow, in milliseconds. An hour is cut
// to 500.
test.each([
  ['a quick draw', 0, 0],
  ['a slow draw', 200, 200],
  ['a draw that the PC slept through', 3_600_000, 500],
])('after %s the page first takes what has come meanwhile', (_, cost, rest) => {
  let spent = 0;
  // Lets a draw seem slow without moving the timers.
  vi.spyOn(performance, 'now').mockImplementation(() => Date.now() + spent);
  const nextFrame = displayFrames();
  nextFrame(() => {
    spent += cost;
  });
  // The extra millisecond runs the timeout after the draw, which sets the rest.
  vi.advanceTimersByTime(FRAME_MS + 1);

  const draw = vi.fn();
  nextFrame(draw);
  vi.advanceTimersByTime(rest + FRAME_MS - 1);
  expect(draw).not.toHaveBeenCalled();
  vi.advanceTimersByTime(FRAME_MS);
  expect(draw).toHaveBeenCalledOnce();
});

test.each([
  ['ten times a second', undefined, 8, 13],
  ['as seldom as whoever draws them is content with', 200, 4, 7],
])('news that rush by are drawn %s, and the first of them at once', (_, rushRest, least, most) => {
  const nextFrame = displayFrames();
  const start = performance.now();
  const drawn: number[] = [];
  const follow = () =>
    nextFrame(() => {
      drawn.push(performance.now() - start);
      setTimeout(follow, 1);
    }, rushRest);
  follow();
  vi.advanceTimersByTime(1000);
  // The second draw, about 17 ms after the first, is what reveals a rush; from then on the rest
  // applies.
  expect(drawn.slice(0, 2).every(at => at < 50)).toBe(true);
  expect(drawn.length).toBeGreaterThan(least);
  expect(drawn.length).toBeLessThan(most);
});

test('what one piece of news changes in several lists is drawn in one display frame', () => {
  const askForFrame = vi.spyOn(globalThis, 'requestAnimationFrame');
  const { chat } = createSlices({ chat: 0 });
  const { support } = createSlices({ support: 0 });
  const drawn: string[] = [];
  chat.subscribe(() => drawn.push(`chat ${chat.shown()}`));
  support.subscribe(() => drawn.push(`support ${support.shown()}`));
  for (const list of [chat, support, chat]) list.change(count => count + 1);
  vi.advanceTimersByTime(1000);
  // Chat changed twice but waits once, keeping its first place in the queue.
  expect(drawn).toEqual(['chat 2', 'support 1']);
  expect(askForFrame).toHaveBeenCalledOnce();
});
