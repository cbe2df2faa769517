/*
 * Runs the reconnecting connection on a fake clock against hand-made streams, whose callbacks fire
 * from timers because `onopen` and `onclose` are set only after `open` returns.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startLiveConnection } from './liveConnection.ts';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }));
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('gives a new connection time to open, however long the app was closed', async () => {
  let tries = 0;
  const open = () => {
    const stream = {
      readyState: 0,
      onopen: null as (() => void) | null,
      onclose: null as (() => void) | null,
      close() {},
    };
    // The first one is lost when the app closes, and nobody answers the others.
    if (tries++ === 0) setTimeout(() => stream.onopen?.(), 20);
    setTimeout(() => stream.onclose?.(), 40);
    return stream as never;
  };
  const waits = vi.spyOn(globalThis, 'setTimeout');
  const stop = startLiveConnection({ handlers: {}, open, isReplaced: () => false });
  // An unanswered try closes after 40 ms and the next starts 1500 ms later, so about 390 fit in.
  // Without a cap, the doubling wait would pass 2 ** 31 ms at the 26th.
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  stop();
  // A browser ends a longer wait at once.
  expect(Math.max(...waits.mock.calls.map(([, ms = 0]) => ms))).toBeLessThan(2 ** 31);
});

it('leaves a connection that died on the way to another network after one sign of life that never came', async () => {
  const opened: number[] = [];
  const open = () => {
    opened.push(Date.now());
    const stream = { readyState: 1, onopen: null as (() => void) | null, close() {} };
    setTimeout(() => stream.onopen?.());
    return stream as never;
  };
  const start = Date.now();
  const stop = startLiveConnection({ handlers: {}, open, isReplaced: () => false });
  await vi.advanceTimersByTimeAsync(5000);
  window.dispatchEvent(new Event('online'));
  // The stream was last heard at about 0 s. The check at 20 s still passes, since the silence must
  // exceed the limit; the one at 25 s drops it, and the second opens 1.5 s later.
  await vi.advanceTimersByTimeAsync(28_000);
  stop();
  expect(opened).toHaveLength(2);
  expect(opened[1]! - start).toBeGreaterThan(20_000);
});
